layout(location = 0) in vec3 place;
layout(location = 1) in vec2 at;
layout(location = 2) in vec4 color;     // roots of the linear colour; w: opacity
layout(location = 3) in vec4 look;      // added, a quarter of the brightness, bloom, lit

out vec4 tint;      // w: opacity
out vec4 sunny;     // w: distance
out vec4 kind;      // added, bloom
out vec3 shadowPlace;
out vec2 inAtlas;

void main()
{
    vec3 albedo = color.rgb * color.rgb * look.y * 4.0;
    vec3 inShade;
    shine(vec3(0.0, 1.0, 0.0), albedo, 1.0, vec3(0.0), sunny.rgb, inShade);
    tint = vec4(mix(albedo, inShade, look.w), color.a);
    sunny = vec4(sunny.rgb * look.w, distance(place, eye.xyz));
    kind = look;
    shadowPlace = inShadowMap(place, vec3(0.0, 1.0, 0.0));
    inAtlas = at;
    gl_Position = toScreen * vec4(place, 1.0);
}
