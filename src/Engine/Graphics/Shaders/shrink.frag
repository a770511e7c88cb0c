// Makes a picture smaller or softer. The first time only what blooms passes.
in vec2 at;
out vec4 color;

uniform sampler2D picture;
uniform vec4 pixel;     // step between the samples; z: 1 takes the bloom mask into account

void main()
{
#ifdef MASK
    vec4 sum = vec4(0.0);
    for (int x = 0; x < 2; x++)
        for (int y = 0; y < 2; y++)
        {
            vec4 c = texture(picture, at + (vec2(x, y) * 2.0 - 1.0) * pixel.xy);
            sum.rgb += c.rgb * c.a;
        }
    color = sum * 0.25;
#else
    color = texture(picture, at) * 0.4026
        + (texture(picture, at + pixel.xy) + texture(picture, at - pixel.xy)) * 0.2442
        + (texture(picture, at + pixel.xy * 2.0) + texture(picture, at - pixel.xy * 2.0)) * 0.0545;
#endif
}
