in vec4 sunny;
in vec4 shady;
in vec3 shadowPlace;
in vec2 at;

layout(location = 0, index = 0) out vec4 color;
layout(location = 0, index = 1) out vec4 cover;

uniform vec4 shallow;   // w: strength of the glints
uniform vec4 deep;      // w: foam lines
uniform vec4 foam;

#include shadow.glsl

// Long thin crescents that come and go: where two slow waves meet at a narrow height.
float glint()
{
    vec2 p = at * vec2(0.55, 0.62) + vec2(eye.w * 0.05, -eye.w * 0.03);
    vec2 bent = p + 0.55 * vec2(sin(p.y * 1.7 + eye.w * 0.11), sin(p.x * 1.3 - eye.w * 0.09));
    float line = abs(fract(bent.x * 0.8 + bent.y * 0.55) - 0.5);
    float piece = sin(bent.x * 2.1 - bent.y * 2.9) * sin(bent.x * 0.9 + 1.3);
    return smoothstep(0.035, 0.012, line) * smoothstep(0.45, 0.75, piece);
}

void main()
{
    float depth = shady.w;
    float k = clamp(depth / 0.8, 0.0, 1.0);
    float wobble = 0.05 * sin(at.x * 2.3 + eye.w * 0.9) * sin(at.y * 2.9 - eye.w * 0.7);
    float edge = depth + wobble * 0.6;
    float white = 1.0 - smoothstep(0.07, 0.12, edge);
    if (deep.w > 1.5) white = max(white, 0.3 * smoothstep(0.035, 0.015, abs(depth + wobble - 0.22)));

    vec3 light = shady.rgb + sunny.rgb * sunAt(shadowPlace);
    vec3 albedo = mix(mix(shallow.rgb, deep.rgb, k), foam.rgb, white);
    float opacity = mix(0.62 + 0.38 * k, 1.0, white);
    vec3 shown = light * (albedo + shallow.w * glint() * step(0.15, depth));
    shown = mix(shown, fogColor.rgb, fogAt(sunny.w));
    color = vec4(shown * opacity, 0.0);
    cover = vec4(opacity);
}
