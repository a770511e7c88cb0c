in vec2 at;
out vec4 color;

uniform sampler2D picture;
uniform sampler2D nearGlow;
uniform sampler2D farGlow;
uniform vec4 look;      // bloom, vignette, gamma, 1: keep the background clear
uniform vec4 pixel;     // size of a pixel of the picture; z: width, w: height of the output

vec3 bend(vec3 c)
{
    return mix(c, 0.72 + 0.28 * (1.0 - exp(-(c - 0.72) / 0.28)), step(0.72, c));
}

vec3 toScreenColor(vec3 c)
{
    return mix(c * 12.92, 1.055 * pow(max(c, vec3(0.0)), vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c));
}

void main()
{
    vec3 c = texture(picture, at).rgb;
#ifdef BLOOM
    c += look.x * (0.6 * texture(nearGlow, at).rgb + 0.9 * texture(farGlow, at).rgb);
#endif
    c = bend(c);
    c *= 1.0 - look.y * smoothstep(0.25, 0.85, length((at - 0.5) * vec2(1.25, 1.05)));
    color = vec4(toScreenColor(c), 1.0);
}
