in vec4 direct;
in vec4 ambient;
in vec3 shadowCoord;

#ifdef TRANSPARENT
layout(location = 0, index = 0) out vec4 color;
layout(location = 0, index = 1) out vec4 coverage;
#else
out vec4 color;     // w: bloom
#endif

#include shadow.glsl

#ifdef YIELDS
// Discards two of three pixels in front of a point that must stay visible.
void revealPoint(vec4 point, float radius)
{
    vec2 offset = (gl_FragCoord.xy - point.xy) / point.z;
    // The revealed area is higher than wide, like a figure.
    float part = length(vec2(offset.x, offset.y - clamp(offset.y, -0.35, 0.35))) / radius;
    // The camera looks down, so the top of an object behind the point may be nearer. It hides nothing.
    if (part > 1.0 || offset.y / point.w + 1.0 > point.w * gl_FragCoord.w) return;
    ivec2 p = ivec2(gl_FragCoord.xy) & 3;
    int threshold = ((p.x ^ p.y) & 1) * 8 + (p.y & 1) * 4 + (((p.x ^ p.y) >> 1) & 1) * 2 + (p.y >> 1);
    if (float(threshold) < 10.5 * smoothstep(1.0, 0.7, part)) discard;
}
#endif

void main()
{
#ifdef YIELDS
    if (reveal.w > 0.0) revealPoint(reveal, skyColor.w);
#endif
#ifdef STILL
    // Only props reveal the player's target. A giant does not, because it may be the target itself.
    if (glimpse.w > 0.0) revealPoint(glimpse, 1.0);
#endif
    float fog = fogAt(direct.w);
    vec3 light = mix(ambient.rgb + direct.rgb * sunVisibility(shadowCoord), fogColor.rgb, fog);
#ifdef TRANSPARENT
    color = vec4(ambient.a < 0.0 ? ambient.rgb * (1.0 - fog) * -ambient.a : light * ambient.a, 0.0);
    coverage = vec4(max(0.0, ambient.a));
#else
    color = vec4(light, ambient.a * (1.0 - fog));
#endif
}
