layout(location = 0) in vec3 place;
layout(location = 1) in vec4 normal;    // w: how deep in a hole, where no fog lies
layout(location = 2) in vec4 weights;
layout(location = 3) in vec4 tint;      // 0.5 leaves the colour as it is; w: openness
layout(location = 4) in vec4 lamp;      // linear, halved

out vec4 sunny;     // w: distance
out vec3 shady;
out vec3 shadowPlace;
out vec4 shares;
out vec2 at;

void main()
{
    vec3 inSun;
    shine(normalize(normal.xyz), tint.rgb * 1.992, tint.a, lamp.rgb * 1.992, inSun, shady);
    sunny = vec4(inSun, distance(place, eye.xyz) * (1.0 - normal.w));
    shadowPlace = inShadowMap(place, normal.xyz);
    shares = weights;
    at = place.xz * 0.25;
    gl_Position = toScreen * vec4(place, 1.0);
}
