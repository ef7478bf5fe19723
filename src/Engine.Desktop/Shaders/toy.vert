// Places the vertices of a model. Switches: JOINTS for moving parts, INK draws the outline, FADE for dissolving, SHADOWS adds the shadows
// of static objects, SOFT gives them soft edges, DEPTH only writes the distance from the sun, PLAIN is without lighting.
in vec3 position; in vec3 normal; in vec4 color; in float joint; in float gloss;
uniform mat4 lens;
#ifdef JOINTS
uniform mat4 joints[16]; // As many as Rig.MaxJoints.
#else
uniform mat4 place;
#endif
#ifdef INK
uniform float inkWidth; flat out vec3 inkColor; out float depth;
#else
out vec3 worldPosition; out vec3 worldNormal; out vec4 vertexColor; out float shine;
#endif
#ifdef FADE
out vec3 meshPosition;
#endif
#ifdef SHADOWS
uniform mat4 sunLens; out vec3 sunPosition;
#endif
void main() {
#ifdef JOINTS
  mat4 at = joints[int(joint + 0.5)];
#else
  mat4 at = place;
#endif
  vec4 world = at * vec4(position, 1.0);
#ifdef FADE
  meshPosition = position;
#endif
#ifdef DEPTH
  gl_Position = lens * world;
#else
  vec3 outward = mat3(at) * normal;
#ifdef INK
  depth = (lens * world).w;
  // The outline is equally wide at any distance. A colour with less alpha has no outline.
  world.xyz += normalize(outward) * (inkWidth * depth * step(0.99, color.a));
  inkColor = color.rgb * color.rgb * vec3(0.30, 0.20, 0.26) + vec3(0.03, 0.012, 0.03);
#else
  worldPosition = world.xyz; worldNormal = outward; vertexColor = color; shine = gloss;
#endif
#ifdef SHADOWS
  // The position in the shadow map, from 0 to 1.
  sunPosition = (sunLens * world).xyz * 0.5 + 0.5;
#endif
  gl_Position = lens * world;
#endif
}
