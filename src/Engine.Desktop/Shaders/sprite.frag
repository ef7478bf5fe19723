// Colours a pixel of a sprite: its shape is white, and "tint" is the colour of the sprite.
in vec2 at; in vec4 tint; out vec4 result; uniform sampler2D shapes;
void main() { vec4 shape = texture(shapes, at); result = vec4(shape.rgb * tint.rgb, shape.a * tint.a); }
