in vec4 direct;
in vec3 ambient;
in vec3 shadowCoord;
in vec4 materialWeights;
in vec2 patternUv;

out vec4 color;

uniform sampler2D patterns;
uniform vec4 materials[4];      // w: contrast

#include shadow.glsl

void main()
{
    // Where materials meet, the one with the brighter pattern covers the others.
    vec4 pattern = texture(patterns, patternUv) - 0.5;
    vec4 height = mix(vec4(-9.0), materialWeights + 0.7 * pattern, step(0.02, materialWeights));
    float highest = max(max(height.x, height.y), max(height.z, height.w));
    vec4 part = max(vec4(0.0), height - (highest - 0.08));
    part *= (1.0 + pattern * vec4(materials[0].w, materials[1].w, materials[2].w, materials[3].w)) / dot(part, vec4(1.0));
    vec3 albedo = part.x * materials[0].rgb + part.y * materials[1].rgb + part.z * materials[2].rgb + part.w * materials[3].rgb;

    vec3 light = albedo * (ambient + direct.rgb * sunVisibility(shadowCoord));
    color = vec4(mix(light, fogColor.rgb, fogAt(direct.w)), 0.0);
}
