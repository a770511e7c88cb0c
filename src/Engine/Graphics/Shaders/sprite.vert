// The C# struct Patch takes four texels. A vertex index consists of patch, row and column.
uniform usamplerBuffer patches;

// The height of each corner of the ground, and the number of cells along an edge; 0 without a ground.
uniform sampler2D heights;
uniform int cells;

const float Lift = 0.015, HighestStep = 0.3;

out vec4 tint;      // w: opacity
out vec4 direct;    // w: distance
out vec4 look;      // 1 if additive, a quarter of the brightness, bloom, 1 if lit
out vec3 shadowCoord;
out vec2 uv;

vec4 unpack(uint bytes)
{
    return vec4(uvec4(bytes, bytes >> 8, bytes >> 16, bytes >> 24) & 255u) / 255.0;
}

// The same as GroundMap.HeightAt.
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
    vec4 color = unpack(one.w);     // square root of the linear colour; w: opacity
    look = unpack(two.w);

    vec2 corner = vec2(gl_VertexID & 31, (gl_VertexID >> 5) & 31) / float(max(three.w, 1u));
    vec3 middle = uintBitsToFloat(one.xyz);
    vec3 place = middle + uintBitsToFloat(two.xyz) * (corner.x * 2.0 - 1.0) + uintBitsToFloat(three.xyz) * (1.0 - corner.y * 2.0);
    if (three.w > 0u)
    {
        // A decal follows the terrain, but lies flat on a bridge or floor.
        if (cells > 0 && abs(middle.y - heightAt(middle.xz)) <= HighestStep) place.y = heightAt(place.xz);
        place.y += Lift;
    }

    vec3 albedo = color.rgb * color.rgb * look.y * 4.0;
    vec3 ambient;
    illuminate(vec3(0.0, 1.0, 0.0), albedo, 1.0, vec3(0.0), direct.rgb, ambient);
    tint = vec4(mix(albedo, ambient, look.w), color.a);
    direct = vec4(direct.rgb * look.w, distance(place, eye.xyz));
    shadowCoord = shadowCoordOf(place, vec3(0.0, 1.0, 0.0));
    uv = mix(sprite.xy, sprite.zw, corner);
    gl_Position = toScreen * vec4(place, 1.0);
}
