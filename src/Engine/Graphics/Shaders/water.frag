in vec4 direct;
in vec4 ambient;
in vec3 shadowCoord;
in vec2 mapPlace;

layout(location = 0, index = 0) out vec4 color;
layout(location = 0, index = 1) out vec4 coverage;

uniform vec4 shallow;   // w: strength of the glints
uniform vec4 deep;      // w: number of foam lines
uniform vec4 foam;

#include shadow.glsl

// Long thin crescents that appear and vanish as two slow waves move over the water.
float glint()
{
    vec2 p = mapPlace * vec2(0.55, 0.62) + vec2(eye.w * 0.05, -eye.w * 0.03);
    vec2 bent = p + 0.55 * vec2(sin(p.y * 1.7 + eye.w * 0.11), sin(p.x * 1.3 - eye.w * 0.09));
    float line = abs(fract(bent.x * 0.8 + bent.y * 0.55) - 0.5);
    float piece = sin(bent.x * 2.1 - bent.y * 2.9) * sin(bent.x * 0.9 + 1.3);
    return smoothstep(0.035, 0.012, line) * smoothstep(0.45, 0.75, piece);
}

void main()
{
    float depth = ambient.w;
    float deepPart = clamp(depth / 0.8, 0.0, 1.0);
    float wobble = 0.05 * sin(mapPlace.x * 2.3 + eye.w * 0.9) * sin(mapPlace.y * 2.9 - eye.w * 0.7);
    float edge = depth + wobble * 0.6;
    float foamPart = 1.0 - smoothstep(0.07, 0.12, edge);
    if (deep.w > 1.5) foamPart = max(foamPart, 0.3 * smoothstep(0.035, 0.015, abs(depth + wobble - 0.22)));

    vec3 light = ambient.rgb + direct.rgb * sunVisibility(shadowCoord);
    vec3 albedo = mix(mix(shallow.rgb, deep.rgb, deepPart), foam.rgb, foamPart);
    float opacity = mix(0.62 + 0.38 * deepPart, 1.0, foamPart);
    vec3 shown = light * (albedo + shallow.w * glint() * step(0.15, depth));
    shown = mix(shown, fogColor.rgb, fogAt(direct.w));
    color = vec4(shown * opacity, 0.0);
    coverage = vec4(opacity);
}
