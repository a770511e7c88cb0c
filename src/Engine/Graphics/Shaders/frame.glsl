// What every program knows of the frame. Colours are linear.
layout(std140) uniform Frame
{
    mat4 toScreen;
    mat4 toShadow;
    vec4 eye;           // w: seconds
    vec4 sun;           // direction to it; w: glow of still things
    vec4 sunColor;      // w: 1 where faces carry snow
    vec4 skyColor;      // w: how far around the spot below things make way, in units
    vec4 groundColor;
    vec4 fogColor;      // w: most
    vec4 fogRange;      // from, 1 / length; z: wind; w: 1 / resolution of the shadow map
    vec4 reveal;        // a spot of the picture, what a unit measures there in pixels, and its distance; w: 0 for none
    vec4 glimpse;       // the same for somebody else
};

// Light on a surface: what the sun gives, and what stays in its shadow.
void shine(vec3 normal, vec3 albedo, float open, vec3 lamp, out vec3 sunny, out vec3 shady)
{
    sunny = albedo * sunColor.rgb * (max(0.0, (dot(normal, sun.xyz) + 0.12) / 1.12) * (0.7 + 0.3 * open));
    shady = albedo * (mix(groundColor.rgb, skyColor.rgb, normal.y * 0.5 + 0.5) * open + lamp * (0.5 + 0.5 * open));
}

vec3 inShadowMap(vec3 place, vec3 normal)
{
    return (toShadow * vec4(place + normal * 0.035, 1.0)).xyz;
}

float fogAt(float distance)
{
    return fogColor.w * clamp((distance - fogRange.x) * fogRange.y, 0.0, 1.0);
}
