in vec2 at;
out vec4 color;

uniform sampler2D picture;
uniform sampler2D glow;
uniform sampler2D depth;
uniform vec4 look;      // bloom, vignette; size of a pixel
uniform vec4 edge;      // colour and strength of the game's own vignette
uniform vec4 effects;   // its reach and softness, 1 / gamma, how far colours part

// 1 - exp(-x) and the sRGB curve, close enough for eight bits and far cheaper where the processor draws.
vec3 saturated(vec3 x)
{
    return 1.0 - 1.0 / (1.0 + x * (1.0 + x * (0.5 + x * (0.1667 + x * 0.0417))));
}

vec3 toScreenColor(vec3 c)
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

// Where brightness jumps, the pixel takes something of the neighbour across the jump: most where it sticks out most.
vec3 smoothed(ivec2 p)
{
    vec3 c = texelFetch(picture, p, 0).rgb;
    vec3 up = texelFetch(picture, p + ivec2(0, 1), 0).rgb, down = texelFetch(picture, p - ivec2(0, 1), 0).rgb;
    vec3 right = texelFetch(picture, p + ivec2(1, 0), 0).rgb, left = texelFetch(picture, p - ivec2(1, 0), 0).rgb;
    vec4 near = vec4(brightness(up), brightness(down), brightness(right), brightness(left));
    float own = brightness(c);
    vec4 jump = abs(near - own);
    float most = max(max(jump.x, jump.y), max(jump.z, jump.w));
    float even = abs(dot(near, vec4(0.25)) - own) / max(most, 0.0001);
    vec3 other = jump.x == most ? up : jump.y == most ? down : jump.z == most ? right : left;
    return mix(c, other, smoothstep(0.05, 0.12, most) * smoothstep(0.1, 0.75, even) * 0.5);
}
#endif

void main()
{
#ifdef CUT
    // For a window of the interface: clear where nothing stands.
    vec4 far = vec4(texture(depth, at + look.zw * vec2(-0.5, -0.5)).r, texture(depth, at + look.zw * vec2(0.5, -0.5)).r,
        texture(depth, at + look.zw * vec2(-0.5, 0.5)).r, texture(depth, at + look.zw * vec2(0.5, 0.5)).r);
    float cover = dot(vec4(lessThan(far, vec4(1.0))), vec4(0.25));
#endif
#ifdef SMOOTH
    vec3 c = smoothed(ivec2(gl_FragCoord.xy));
#else
    vec3 c = texture(picture, at).rgb;
#endif
#ifdef EFFECTS
    if (effects.w > 0.0)
    {
        vec2 apart = (at - 0.5) * effects.w;
        c.r = texture(picture, at + apart).r;
        c.b = texture(picture, at - apart).b;
    }
#endif
#ifdef BLOOM
    vec3 g = texture(glow, at).rgb;
    c += look.x * 2.0 * g * g;
#endif
    c = min(c, 0.72 + 0.28 * saturated(max(vec3(0.0), c - 0.72) / 0.28));
#ifdef CUT
    // Edges were mixed with the black behind them, so they are multiplied with their cover already.
    if (cover > 0.0) color = vec4(toScreenColor(c / cover) * cover, cover);
    else
    {
        // Particles and decals leave no depth. Their light is added to a ground as dark as a window's, and covers as much as it shines.
        const vec3 ground = vec3(0.02);
        vec3 light = max(vec3(0.0), toScreenColor(c + ground) - toScreenColor(ground));
        float shine = max(light.r, max(light.g, light.b));
        color = vec4(light + toScreenColor(ground) * shine, shine);
    }
#else
    c *= 1.0 - look.y * smoothstep(0.25, 0.85, length((at - 0.5) * vec2(1.25, 1.05)));
    vec3 shown = toScreenColor(c);
#ifdef EFFECTS
    shown = pow(shown, vec3(effects.z));
    float rim = smoothstep(1.0 - effects.x, 1.0 - effects.x + effects.y, length(at - 0.5) * 1.414);
    shown = mix(shown, edge.rgb, rim * edge.a);
#endif
    color = vec4(shown, 1.0);
#endif
}
