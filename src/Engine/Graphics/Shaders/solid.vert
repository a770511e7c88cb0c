layout(location = 0) in vec3 place;
layout(location = 1) in vec4 normal;    // w: above 0 sway in the wind, or added light where things are see-through; below 0 a white flash
layout(location = 2) in vec4 color;     // roots of the linear colour; w: openness, or opacity where things are see-through
layout(location = 3) in vec4 lamp;      // root of half the lamplight; w: half the glow

out vec4 sunny;     // w: distance
out vec4 shady;     // w: how much it blooms, or opacity; below 0 it covers nothing
out vec3 shadowPlace;

void main()
{
    vec3 at = place;
#ifndef CLEAR
    float sway = max(0.0, normal.w);
    at.x += sway * fogRange.z * (0.09 * sin(eye.w * 1.9 + place.x * 0.7 + place.z * 0.45) + 0.04 * sin(eye.w * 4.3 + place.x * 2.1 + place.z * 1.7) + 0.05);
#endif

    vec3 albedo = color.rgb * color.rgb;
    float glow = lamp.a * 2.0;
#ifdef STILL
    // Snow settles on what stands still and is cold.
    float snow = sunColor.w * clamp((normal.y - 0.20 * normal.x - 0.10 * normal.z - 0.50) / 0.08, 0.0, 1.0);
    if (glow == 0.0) albedo = mix(albedo, vec3(0.812, 0.855, 0.956), snow);
    glow *= sun.w;
#endif
#ifdef CLEAR
    float open = 1.0;
#else
    float open = color.a;
#endif
    vec3 inSun, inShade;
    shine(normal.xyz, albedo, open, lamp.rgb * lamp.rgb * 2.0, inSun, inShade);
    if (glow > 0.0)
    {
        inSun = vec3(0.0);
        inShade = albedo * (0.55 + 0.75 * glow);
    }
    inShade += max(0.0, -normal.w) * 0.5;

    sunny = vec4(inSun, distance(at, eye.xyz));
#ifdef CLEAR
    shady = vec4(inShade, color.a);
    if (normal.w > 0.0)
    {
        sunny.rgb = vec3(0.0);
        shady = vec4(albedo + lamp.rgb * lamp.rgb * albedo, -color.a);
    }
#else
    shady = vec4(inShade, min(glow, 2.0) * 0.5);
#endif
    shadowPlace = inShadowMap(at, normal.xyz);
    gl_Position = toScreen * vec4(at, 1.0);
}
