layout(location = 0) in vec3 place;
layout(location = 1) in vec4 normal;    // w: depth in a hole, where fog thins out
layout(location = 2) in vec4 weights;
layout(location = 3) in vec4 tint;      // 0.5 leaves the colour unchanged; w: openness
layout(location = 4) in vec4 lamp;      // half the linear lamplight

out vec4 direct;    // w: distance
out vec3 ambient;
out vec3 shadowCoord;
out vec4 materialWeights;
out vec2 patternUv;

void main()
{
    illuminate(normalize(normal.xyz), tint.rgb * 1.992, tint.a, lamp.rgb * 1.992, direct.rgb, ambient);
    direct.w = distance(place, eye.xyz) * (1.0 - normal.w);
    shadowCoord = shadowCoordOf(place, normal.xyz);
    materialWeights = weights;
    patternUv = place.xz * 0.25;
    gl_Position = toScreen * vec4(place, 1.0);
}
