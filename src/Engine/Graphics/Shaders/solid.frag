in vec4 sunny;
in vec4 shady;
in vec3 shadowPlace;

#ifdef CLEAR
layout(location = 0, index = 0) out vec4 color;
layout(location = 0, index = 1) out vec4 cover;
#else
out vec4 color;     // w: how much it blooms
#endif

#include shadow.glsl

#ifdef YIELDS
// Two pixels of three give way in front of a place that must stay in sight.
void makeWay(vec4 spot, float reach)
{
    vec2 way = (gl_FragCoord.xy - spot.xy) / spot.z;
    // A figure is higher than wide.
    float off = length(vec2(way.x, way.y - clamp(way.y, -0.35, 0.35))) / reach;
    // What rises behind the place is near, too, for an eye that looks down; but it hides nothing.
    if (off > 1.0 || way.y / spot.w + 1.0 > spot.w * gl_FragCoord.w) return;
    ivec2 p = ivec2(gl_FragCoord.xy) & 3;
    int order = ((p.x ^ p.y) & 1) * 8 + (p.y & 1) * 4 + (((p.x ^ p.y) >> 1) & 1) * 2 + (p.y >> 1);
    if (float(order) < 10.5 * smoothstep(1.0, 0.7, off)) discard;
}
#endif

void main()
{
#ifdef YIELDS
    if (reveal.w > 0.0) makeWay(reveal, skyColor.w);
#endif
#ifdef STILL
    // Only still things make way for the glimpse. A giant does not, for he may be the target himself.
    if (glimpse.w > 0.0) makeWay(glimpse, 1.0);
#endif
    float fog = fogAt(sunny.w);
    vec3 light = mix(shady.rgb + sunny.rgb * sunAt(shadowPlace), fogColor.rgb, fog);
#ifdef CLEAR
    color = vec4(shady.a < 0.0 ? shady.rgb * (1.0 - fog) * -shady.a : light * shady.a, 0.0);
    cover = vec4(max(0.0, shady.a));
#else
    color = vec4(light, shady.a * (1.0 - fog));
#endif
}
