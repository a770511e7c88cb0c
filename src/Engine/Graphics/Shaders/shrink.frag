// The passes of the bloom. Its textures store the square root of half the light, for which 8 bits are enough.
in vec2 uv;
out vec4 color;

uniform sampler2D image;
uniform sampler2D other;
uniform vec4 pixel;     // offset between samples

vec3 lightAt(sampler2D from, vec2 uv)
{
    vec3 c = texture(from, uv).rgb;
    return c * c;
}

void main()
{
#if STEP == 0
    // The image's alpha is the strength of its bloom.
    vec3 sum = vec3(0.0);
    for (int x = 0; x < 2; x++)
        for (int y = 0; y < 2; y++)
        {
            vec4 c = texture(image, uv + (vec2(x, y) * 2.0 - 1.0) * pixel.xy);
            sum += c.rgb * c.a;
        }
    color = vec4(sqrt(sum * 0.125), 1.0);
#elif STEP == 1
    vec3 sum = lightAt(image, uv) * 0.4026
        + (lightAt(image, uv + pixel.xy) + lightAt(image, uv - pixel.xy)) * 0.2442
        + (lightAt(image, uv + pixel.xy * 2.0) + lightAt(image, uv - pixel.xy * 2.0)) * 0.0545;
    color = vec4(sqrt(sum), 1.0);
#else
    color = vec4(sqrt(0.6 * lightAt(image, uv) + 0.9 * lightAt(other, uv)), 1.0);
#endif
}
