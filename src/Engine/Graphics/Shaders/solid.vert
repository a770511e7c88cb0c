layout(location = 0) in vec3 place;
layout(location = 1) in vec4 normal;    // w: above 0 sway in the wind or, if TRANSPARENT, an additive surface; below 0 a white flash
layout(location = 2) in vec4 color;     // square root of the linear colour; w: openness or, if TRANSPARENT, opacity
layout(location = 3) in vec4 lamp;      // square root of half the lamplight; w: half the glow

out vec4 direct;    // w: distance
out vec4 ambient;   // w: bloom or, if TRANSPARENT, opacity, which is negative for an additive surface
out vec3 shadowCoord;

void main()
{
    vec3 swayed = place;
#ifndef TRANSPARENT
    float sway = max(0.0, normal.w);
    swayed.x += sway * fogRange.z * (0.09 * sin(eye.w * 1.9 + place.x * 0.7 + place.z * 0.45) + 0.04 * sin(eye.w * 4.3 + place.x * 2.1 + place.z * 1.7) + 0.05);
#endif

    vec3 albedo = color.rgb * color.rgb;
    float glow = lamp.a * 2.0;
#ifdef STILL
    // Snow covers the upper sides of props, but not what glows.
    float snow = sunColor.w * clamp((normal.y - 0.20 * normal.x - 0.10 * normal.z - 0.50) / 0.08, 0.0, 1.0);
    if (glow == 0.0) albedo = mix(albedo, vec3(0.812, 0.855, 0.956), snow);
    glow *= sun.w;
#endif
#ifdef TRANSPARENT
    float openness = 1.0;
#else
    float openness = color.a;
#endif
    illuminate(normal.xyz, albedo, openness, lamp.rgb * lamp.rgb * 2.0, direct.rgb, ambient.rgb);
    if (glow > 0.0)
    {
        direct.rgb = vec3(0.0);
        ambient.rgb = albedo * (0.55 + 0.75 * glow);
    }
    ambient.rgb += max(0.0, -normal.w) * 0.5;

    direct.w = distance(swayed, eye.xyz);
#ifdef TRANSPARENT
    ambient.a = color.a;
    if (normal.w > 0.0)
    {
        direct.rgb = vec3(0.0);
        ambient = vec4(albedo + lamp.rgb * lamp.rgb * albedo, -color.a);
    }
#else
    ambient.a = min(glow, 2.0) * 0.5;
#endif
    shadowCoord = shadowCoordOf(swayed, normal.xyz);
    gl_Position = toScreen * vec4(swayed, 1.0);
}
