uniform sampler2DShadow shadowMap;

// 1 in the sun, 0 in the shadow.
float sunVisibility(vec3 shadowCoord)
{
#if SHADOW == 0
    return 1.0;
#elif SHADOW == 1
    return texture(shadowMap, shadowCoord);
#else
    float sum = 0.0;
    for (int x = -1; x <= 1; x++)
        for (int y = -1; y <= 1; y++)
            sum += texture(shadowMap, shadowCoord + vec3(vec2(x, y) * fogRange.w, 0.0));
    return sum / 9.0;
#endif
}
