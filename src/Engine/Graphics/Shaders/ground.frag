in vec4 sunny;
in vec3 shady;
in vec3 shadowPlace;
in vec4 shares;
in vec2 at;

out vec4 color;

uniform sampler2D patterns;
uniform vec4 materials[4];      // w: contrast

#include shadow.glsl

void main()
{
    vec4 pattern = texture(patterns, at) - 0.5;
    vec4 height = mix(vec4(-9.0), shares + 0.7 * pattern, step(0.02, shares));
    float top = max(max(height.x, height.y), max(height.z, height.w));
    vec4 part = max(vec4(0.0), height - (top - 0.16));
    part *= (1.0 + pattern * vec4(materials[0].w, materials[1].w, materials[2].w, materials[3].w)) / dot(part, vec4(1.0));
    vec3 albedo = part.x * materials[0].rgb + part.y * materials[1].rgb + part.z * materials[2].rgb + part.w * materials[3].rgb;

    vec3 light = albedo * (shady + sunny.rgb * sunAt(shadowPlace));
    color = vec4(mix(light, fogColor.rgb, fogAt(sunny.w)), 0.0);
}
