// Makes a picture smaller or softer. The pictures hold the root of half the light, so that eight bits are enough.
in vec2 at;
out vec4 color;

uniform sampler2D picture;
uniform sampler2D other;
uniform vec4 pixel;     // step between the samples

vec3 lightAt(sampler2D from, vec2 place)
{
    vec3 c = texture(from, place).rgb;
    return c * c;
}

void main()
{
#if STEP == 0
    // From the world's own picture: only what blooms.
    vec3 sum = vec3(0.0);
    for (int x = 0; x < 2; x++)
        for (int y = 0; y < 2; y++)
        {
            vec4 c = texture(picture, at + (vec2(x, y) * 2.0 - 1.0) * pixel.xy);
            sum += c.rgb * c.a;
        }
    color = vec4(sqrt(sum * 0.125), 1.0);
#elif STEP == 1
    vec3 sum = lightAt(picture, at) * 0.4026
        + (lightAt(picture, at + pixel.xy) + lightAt(picture, at - pixel.xy)) * 0.2442
        + (lightAt(picture, at + pixel.xy * 2.0) + lightAt(picture, at - pixel.xy * 2.0)) * 0.0545;
    color = vec4(sqrt(sum), 1.0);
#else
    color = vec4(sqrt(0.6 * lightAt(picture, at) + 0.9 * lightAt(other, at)), 1.0);
#endif
}
