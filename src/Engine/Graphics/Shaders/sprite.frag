in vec4 tint;
in vec4 sunny;
in vec4 kind;
in vec3 shadowPlace;
in vec2 inAtlas;

layout(location = 0, index = 0) out vec4 color;
layout(location = 0, index = 1) out vec4 cover;

uniform sampler2D atlas;

#include shadow.glsl

void main()
{
    vec4 picture = texture(atlas, inAtlas);
    float opacity = picture.a * tint.a;
    if (opacity < 0.002) discard;
    vec3 light = tint.rgb;
    if (kind.w > 0.5) light += sunny.rgb * sunAt(shadowPlace);
    // What is added fades into the fog; what covers takes its colour.
    float fog = fogAt(sunny.w);
    light = mix(light * picture.rgb * picture.rgb, fogColor.rgb * (1.0 - kind.x), fog);
    color = vec4(light * opacity, kind.z * opacity);
    cover = vec4(opacity * (1.0 - kind.x));
}
