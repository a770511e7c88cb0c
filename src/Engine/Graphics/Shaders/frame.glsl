// Shared by all shaders and filled from Renderer.FrameBlock. Colours are linear.
layout(std140) uniform Frame
{
    mat4 toScreen;
    mat4 toShadow;
    vec4 eye;           // w: seconds
    vec4 sun;           // direction to the sun; w: factor for the glow of props
    vec4 sunColor;      // w: 1 if props are covered with snow
    vec4 skyColor;      // w: radius around "reveal" in which scenery turns half transparent
    vec4 groundColor;
    vec4 fogColor;      // w: greatest opacity
    vec4 fogRange;      // start, 1 / length; z: wind; w: 1 / size of the shadow map
    vec4 reveal;        // a point that must stay visible: its pixel, pixels per unit, and distance (0 for none)
    vec4 glimpse;       // a second such point
};

// Computes the light on a surface. Shadows block only the direct light.
void illuminate(vec3 normal, vec3 albedo, float openness, vec3 lamplight, out vec3 direct, out vec3 ambient)
{
    direct = albedo * sunColor.rgb * (max(0.0, (dot(normal, sun.xyz) + 0.12) / 1.12) * (0.7 + 0.3 * openness));
    ambient = albedo * (mix(groundColor.rgb, skyColor.rgb, normal.y * 0.5 + 0.5) * openness + lamplight * (0.5 + 0.5 * openness));
}

vec3 shadowCoordOf(vec3 place, vec3 normal)
{
    return (toShadow * vec4(place + normal * 0.035, 1.0)).xyz;
}

float fogAt(float distance)
{
    return fogColor.w * clamp((distance - fogRange.x) * fogRange.y, 0.0, 1.0);
}
