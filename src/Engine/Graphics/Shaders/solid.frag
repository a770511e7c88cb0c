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

void main()
{
    float fog = fogAt(sunny.w);
    vec3 light = mix(shady.rgb + sunny.rgb * sunAt(shadowPlace), fogColor.rgb, fog);
#ifdef CLEAR
    color = vec4(light * shady.a, 0.0);
    cover = vec4(shady.a);
#else
    color = vec4(light, shady.a * (1.0 - fog));
#endif
}
