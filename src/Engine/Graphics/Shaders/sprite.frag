in vec4 tint;
in vec4 direct;
in vec4 look;
in vec3 shadowCoord;
in vec2 uv;

layout(location = 0, index = 0) out vec4 color;
layout(location = 0, index = 1) out vec4 coverage;

uniform sampler2D atlas;

#include shadow.glsl

void main()
{
    vec4 texel = texture(atlas, uv);
    float opacity = texel.a * tint.a;
    if (opacity < 0.002) discard;
    vec3 light = tint.rgb;
    if (look.w > 0.5) light += direct.rgb * sunVisibility(shadowCoord);
    // Additive sprites fade out in fog; others take its colour.
    float fog = fogAt(direct.w);
    light = mix(light * texel.rgb * texel.rgb, fogColor.rgb * (1.0 - look.x), fog);
    color = vec4(light * opacity, look.z * opacity);
    coverage = vec4(opacity * (1.0 - look.x));
}
