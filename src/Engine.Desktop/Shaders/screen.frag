// Switches: SKY draws bands of colour, VEIL covers everything with one colour, COPY copies a picture,
// COMPOSE draws the final picture: the 3D world (WORLD) with the interface on top (SCREEN).
in vec2 at; out vec4 result;
#ifdef SKY
// Colours from top to bottom; the fourth value is the height of the colour in the picture, where 0 is the upper edge.
uniform vec4 bands[6];
void main() {
  float y = 1.0 - at.y; vec3 c = bands[0].rgb;
  for (int i = 1; i < 6; i++) c = mix(c, bands[i].rgb, clamp((y - bands[i - 1].a) / max(bands[i].a - bands[i - 1].a, 0.0001), 0.0, 1.0));
  result = vec4(c, 1.0);
}
#endif
#ifdef VEIL
uniform vec4 tint;
void main() { result = tint; }
#endif
#ifdef COMPOSE
#ifdef WORLD
uniform sampler2D world;
#endif
#ifdef SCREEN
uniform sampler2D screen;
#endif
void main() {
  vec3 c = vec3(0.0);
#ifdef WORLD
  c = texture(world, at).rgb;
#endif
#ifdef SCREEN
  // The interface has its upper row first.
  vec4 over = texelFetch(screen, ivec2(vec2(at.x, 1.0 - at.y) * vec2(textureSize(screen, 0))), 0);
  c = c * (1.0 - over.a) + over.rgb;
#endif
  result = vec4(c, 1.0);
}
#endif
#ifdef COPY
uniform sampler2D world;
void main() { result = texture(world, at); }
#endif
