in vec2 uv;
out vec4 color;

uniform sampler2D image;
uniform sampler2D glow;
uniform sampler2D depth;
uniform vec4 look;      // strength of bloom and vignette; size of a pixel
uniform vec4 edge;      // colour and opacity of the border that the game sets
uniform vec4 effects;   // reach and softness of that border, 1 / gamma, separation of the colours

// Approximates 1 - exp(-x). Like toSrgb, it is precise enough for 8 bits, and fast on a CPU.
vec3 saturated(vec3 x)
{
    return 1.0 - 1.0 / (1.0 + x * (1.0 + x * (0.5 + x * (0.1667 + x * 0.0417))));
}

vec3 toSrgb(vec3 c)
{
    vec3 a = sqrt(c);
    vec3 b = sqrt(a);
    return max(vec3(0.0), 0.662002687 * a + 0.684122060 * b - 0.323583601 * sqrt(b) - 0.0225411470 * c);
}

#ifdef SMOOTH
float brightness(vec3 c)
{
    return sqrt(dot(c, vec3(0.3, 0.6, 0.1)));
}

// Anti-aliasing: mixes a pixel with the neighbour that differs most, more so if all neighbours differ.
vec3 smoothed(ivec2 p)
{
    vec3 c = texelFetch(image, p, 0).rgb;
    vec3 up = texelFetch(image, p + ivec2(0, 1), 0).rgb, down = texelFetch(image, p - ivec2(0, 1), 0).rgb;
    vec3 right = texelFetch(image, p + ivec2(1, 0), 0).rgb, left = texelFetch(image, p - ivec2(1, 0), 0).rgb;
    vec4 neighbours = vec4(brightness(up), brightness(down), brightness(right), brightness(left));
    float own = brightness(c);
    vec4 contrast = abs(neighbours - own);
    float highest = max(max(contrast.x, contrast.y), max(contrast.z, contrast.w));
    float isolation = abs(dot(neighbours, vec4(0.25)) - own) / max(highest, 0.0001);
    vec3 other = contrast.x == highest ? up : contrast.y == highest ? down : contrast.z == highest ? right : left;
    return mix(c, other, smoothstep(0.05, 0.12, highest) * smoothstep(0.1, 0.75, isolation) * 0.5);
}
#endif

void main()
{
#ifdef CUT
    // In a window of the interface, the background is transparent.
    vec4 depths = vec4(texture(depth, uv + look.zw * vec2(-0.5, -0.5)).r, texture(depth, uv + look.zw * vec2(0.5, -0.5)).r,
        texture(depth, uv + look.zw * vec2(-0.5, 0.5)).r, texture(depth, uv + look.zw * vec2(0.5, 0.5)).r);
    float coverage = dot(vec4(lessThan(depths, vec4(1.0))), vec4(0.25));
#endif
#ifdef SMOOTH
    vec3 c = smoothed(ivec2(gl_FragCoord.xy));
#else
    vec3 c = texture(image, uv).rgb;
#endif
#ifdef EFFECTS
    if (effects.w > 0.0)
    {
        vec2 shift = (uv - 0.5) * effects.w;
        c.r = texture(image, uv + shift).r;
        c.b = texture(image, uv - shift).b;
    }
#endif
#ifdef BLOOM
    vec3 g = texture(glow, uv).rgb;
    c += look.x * 2.0 * g * g;
#endif
    c = min(c, 0.72 + 0.28 * saturated(max(vec3(0.0), c - 0.72) / 0.28));
#ifdef CUT
    // Edges are mixed with the black background, so they are premultiplied already.
    if (coverage > 0.0) color = vec4(toSrgb(c / coverage) * coverage, coverage);
    else
    {
        // Particles and decals write no depth. Their opacity is their brightness on a window's dark background.
        const vec3 background = vec3(0.02);
        vec3 light = max(vec3(0.0), toSrgb(c + background) - toSrgb(background));
        float opacity = max(light.r, max(light.g, light.b));
        color = vec4(light + toSrgb(background) * opacity, opacity);
    }
#else
    c *= 1.0 - look.y * smoothstep(0.25, 0.85, length((uv - 0.5) * vec2(1.25, 1.05)));
    vec3 shown = toSrgb(c);
#ifdef EFFECTS
    shown = pow(shown, vec3(effects.z));
    float border = smoothstep(1.0 - effects.x, 1.0 - effects.x + effects.y, length(uv - 0.5) * 1.414);
    shown = mix(shown, edge.rgb, border * edge.a);
#endif
    color = vec4(shown, 1.0);
#endif
}
