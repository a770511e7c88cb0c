layout(location = 0) in vec4 place;     // w: depth, below 0 where the land stands higher
layout(location = 1) in vec4 lamp;

out vec4 sunny;     // w: distance
out vec4 shady;     // w: depth
out vec3 shadowPlace;
out vec2 at;

void main()
{
    vec3 inSun, inShade;
    shine(vec3(0.0, 1.0, 0.0), vec3(1.0), 1.0, lamp.rgb * 1.992, inSun, inShade);
    sunny = vec4(inSun * 0.55, distance(place.xyz, eye.xyz));
    shady = vec4(inShade, place.w);
    shadowPlace = inShadowMap(place.xyz, vec3(0.0, 1.0, 0.0));
    at = place.xz;
    gl_Position = toScreen * vec4(place.xyz, 1.0);
}
