// Places the corners of the sprites. "corner" is their position in the texture that has all shapes.
in vec3 position; in vec2 corner; in vec4 color;
uniform mat4 lens; out vec2 at; out vec4 tint;
void main() { at = corner; tint = color; gl_Position = lens * vec4(position, 1.0); }
