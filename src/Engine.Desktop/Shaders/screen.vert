// One triangle that covers the picture. It has no vertices: their positions (0, 0), (2, 0) and (0, 2) are computed from their numbers.
out vec2 at;
void main() {
  at = vec2((gl_VertexID << 1) & 2, gl_VertexID & 2);
  gl_Position = vec4(at * 2.0 - 1.0, 1.0, 1.0);
}
