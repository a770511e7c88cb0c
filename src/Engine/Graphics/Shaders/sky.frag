in vec2 at;
out vec4 color;

uniform mat4 toWorld;
uniform vec4 top;
uniform vec4 horizon;

void main()
{
    vec4 far = toWorld * vec4(at * 2.0 - 1.0, 1.0, 1.0);
    vec3 way = normalize(far.xyz / far.w - eye.xyz);
    vec3 light = mix(horizon.rgb, top.rgb, pow(clamp(way.y, 0.0, 1.0), 0.75));
    float near = max(0.0, dot(way, sun.xyz));
    light += sunColor.rgb * (0.10 * pow(near, 12.0) + 0.35 * pow(near, 180.0)) * top.w;
    color = vec4(mix(light, fogColor.rgb, fogColor.w * (1.0 - smoothstep(0.0, 0.09, way.y))), 0.0);
}
