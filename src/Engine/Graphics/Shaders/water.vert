layout(location = 0) in vec4 place;     // w: depth, below 0 on land
layout(location = 1) in vec4 lamp;      // half the linear lamplight

out vec4 direct;    // w: distance
out vec4 ambient;   // w: depth
out vec3 shadowCoord;
out vec2 mapPlace;

void main()
{
    illuminate(vec3(0.0, 1.0, 0.0), vec3(1.0), 1.0, lamp.rgb * 1.992, direct.rgb, ambient.rgb);
    direct = vec4(direct.rgb * 0.55, distance(place.xyz, eye.xyz));
    ambient.w = place.w;
    shadowCoord = shadowCoordOf(place.xyz, vec3(0.0, 1.0, 0.0));
    mapPlace = place.xz;
    gl_Position = toScreen * vec4(place.xyz, 1.0);
}
