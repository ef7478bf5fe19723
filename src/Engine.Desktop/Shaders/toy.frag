// Colours a pixel of a model. The switches are explained in toy.vert. "tint" is the colour of the material, "flash" turns the model white,
// "visible" is the part of a dissolving model that is left, "fog.a" is how much the fog can hide. The numbers in the formulas were chosen by eye.
out vec4 result;
#ifdef DEPTH
void main() { result = vec4(1.0); }
#else
uniform vec4 tint; uniform vec4 fog; uniform vec2 fogRange; uniform float flash; uniform float visible;
#ifdef FADE
in vec3 meshPosition;
// A random number for each corner of a grid, and a smooth transition between the eight corners around a point.
float hash(vec3 p) { p = fract(p * 0.3183099 + 0.1) * 17.0; return fract(p.x * p.y * p.z * (p.x + p.y + p.z)); }
float noise(vec3 x) {
  vec3 i = floor(x), f = fract(x); f = f * f * (3.0 - 2.0 * f);
  return mix(mix(mix(hash(i), hash(i + vec3(1,0,0)), f.x), mix(hash(i + vec3(0,1,0)), hash(i + vec3(1,1,0)), f.x), f.y),
             mix(mix(hash(i + vec3(0,0,1)), hash(i + vec3(1,0,1)), f.x), mix(hash(i + vec3(0,1,1)), hash(i + vec3(1,1,1)), f.x), f.y), f.z);
}
// A cloudy pattern on the model. It dissolves first where the pattern is brightest.
float pattern() { return noise(meshPosition * 9.0) * 0.7 + noise(meshPosition * 21.0) * 0.3; }
#endif
vec3 inFog(vec3 c, float distance) { return mix(c, fog.rgb, fog.a * clamp((distance - fogRange.x) / (fogRange.y - fogRange.x), 0.0, 1.0)); }

#ifdef INK
flat in vec3 inkColor; in float depth;
void main() {
#ifdef FADE
  if (pattern() > visible) discard;
#endif
  result = vec4(inFog(mix(inkColor, vec3(1.0), flash * 0.7), depth), tint.a);
}
#else
in vec3 worldPosition; in vec3 worldNormal; in vec4 vertexColor; in float shine;
uniform vec3 eye; uniform vec3 sun; uniform vec3 sunColor; uniform vec3 shadeColor; uniform vec3 rimColor; uniform vec3 glow1; uniform vec3 glow2;
#ifdef SHADOWS
in vec3 sunPosition; uniform sampler2D shadowMap; uniform float shadowFloor; uniform float shadowTexel;
// How much sunlight reaches this point, from 0 to 1.
float sunlight() {
  // A little nearer to the sun, so that a surface doesn't shade itself.
  float z = sunPosition.z - 0.00006;
#ifdef SOFT
  float sum = 0.0;
  for (int y = -2; y <= 2; y++) for (int x = -2; x <= 2; x++) sum += step(z, texture(shadowMap, sunPosition.xy + vec2(x, y) * shadowTexel).r);
  return sum / 25.0;
#else
  return step(z, texture(shadowMap, sunPosition.xy).r);
#endif
}
#endif
void main() {
  vec3 base = vertexColor.rgb * tint.rgb;
#ifdef PLAIN
  result = vec4(base, vertexColor.a * tint.a);
#else
  vec3 c;
  vec3 toEye = eye - worldPosition; float distance = length(toEye);
  // "shine" is the gloss of the vertex: from 2 to 4 it glows in the first colour, from 4 on in the second one.
  if (shine > 1.5) c = shine < 4.0 ? base * glow1 * (shine - 1.0) : base * glow2 * (shine - 3.0);
  else {
    vec3 n = normalize(worldNormal), v = toEye / distance;
    float d = dot(n, sun);
    // Light and shade have a visible border, as in a drawing.
    float light = smoothstep(-0.22, 0.02, d) * 0.70 + smoothstep(0.40, 0.62, d) * 0.30;
#ifdef SHADOWS
    light *= mix(shadowFloor, 1.0, sunlight());
#endif
    c = base * mix(shadeColor, sunColor, light) * mix(vec3(0.90, 0.84, 0.88), vec3(1.03, 1.03, 1.06), n.y * 0.5 + 0.5);
    // The highlight of the sun, and a bright edge around the model. Ground and clouds have neither.
    if (shine >= 0.0) {
      // Squared five times, which leaves only a small spot.
      float s = max(dot(n, normalize(sun + v)), 0.0); s *= s; s *= s; s *= s; s *= s; s *= s;
      c += sunColor * (smoothstep(0.30, 0.50, s) * shine * 0.55);
      c += rimColor * smoothstep(0.58, 0.80, 1.0 - max(dot(n, v), 0.0)) * (0.35 + 0.65 * max(n.y, 0.0)) * (0.35 + base);
    }
  }
  c = mix(c, vec3(1.0), flash);
#ifdef FADE
  float p = pattern();
  if (p > visible) discard;
  // The edge of what is left glows like fire.
  c = mix(c, vec3(1.3, 0.94, 0.33), smoothstep(visible - 0.10, visible, p));
#endif
  result = vec4(inFog(c, distance), tint.a);
#endif
}
#endif
#endif
