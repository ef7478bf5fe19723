in vec2 at; in vec4 tint; out vec4 result; uniform sampler2D shapes;
void main() { vec4 shape = texture(shapes, at); result = vec4(shape.rgb * tint.rgb, shape.a * tint.a); }
