// Four points for each picture, as "Patch" lays them out. The number of a corner tells its patch, its row and its column.
uniform usamplerBuffer patches;

// The heights of the ground's corners, and its cells along one edge; 0 where there is no ground.
uniform sampler2D heights;
uniform int cells;

const float Lift = 0.015, HighestStep = 0.3;

out vec4 tint;      // w: opacity
out vec4 sunny;     // w: distance
out vec4 kind;      // added, bloom
out vec3 shadowPlace;
out vec2 inAtlas;

vec4 parts(uint four)
{
    return vec4(uvec4(four, four >> 8, four >> 16, four >> 24) & 255u) / 255.0;
}

// The twin of GroundMap.HeightAt.
float heightAt(vec2 place)
{
    place = clamp(place, 0.0, float(cells));
    ivec2 cell = min(ivec2(place), cells - 1);
    vec2 within = place - vec2(cell);
    float a = texelFetch(heights, cell, 0).r, b = texelFetch(heights, cell + ivec2(1, 0), 0).r;
    float c = texelFetch(heights, cell + ivec2(0, 1), 0).r, d = texelFetch(heights, cell + ivec2(1, 1), 0).r;
    float twist = ((cell.x + cell.y) & 1) == 0 ? min(within.x, within.y) : max(within.x + within.y - 1.0, 0.0);
    return a + (b - a) * within.x + (c - a) * within.y + (a - b + (d - c)) * twist;
}

void main()
{
    int first = (gl_VertexID >> 10) * 4;
    uvec4 one = texelFetch(patches, first), two = texelFetch(patches, first + 1), three = texelFetch(patches, first + 2);
    vec4 sprite = uintBitsToFloat(texelFetch(patches, first + 3));
    vec4 color = parts(one.w);      // roots of the linear colour; w: opacity
    vec4 look = parts(two.w);       // added, a quarter of the brightness, bloom, lit

    vec2 corner = vec2(gl_VertexID & 31, (gl_VertexID >> 5) & 31) / float(max(three.w, 1u));
    vec3 middle = uintBitsToFloat(one.xyz);
    vec3 place = middle + uintBitsToFloat(two.xyz) * (corner.x * 2.0 - 1.0) + uintBitsToFloat(three.xyz) * (1.0 - corner.y * 2.0);
    if (three.w > 0u)
    {
        // The picture follows the ground's hills, but on a bridge or a floor it lies flat.
        if (cells > 0 && abs(middle.y - heightAt(middle.xz)) <= HighestStep) place.y = heightAt(place.xz);
        place.y += Lift;
    }

    vec3 albedo = color.rgb * color.rgb * look.y * 4.0;
    vec3 inShade;
    shine(vec3(0.0, 1.0, 0.0), albedo, 1.0, vec3(0.0), sunny.rgb, inShade);
    tint = vec4(mix(albedo, inShade, look.w), color.a);
    sunny = vec4(sunny.rgb * look.w, distance(place, eye.xyz));
    kind = look;
    shadowPlace = inShadowMap(place, vec3(0.0, 1.0, 0.0));
    inAtlas = mix(sprite.xy, sprite.zw, corner);
    gl_Position = toScreen * vec4(place, 1.0);
}
