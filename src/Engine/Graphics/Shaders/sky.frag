in vec2 at;
out vec4 color;

uniform mat4 toWorld;
uniform vec4 top;
uniform vec4 horizon;

void main()
{
    vec4 far = toWorld * vec4(at * 2.0 - 1.0, 1.0, 1.0);
    vec3 way = normalize(far.xyz / far.w - eye.xyz);
    // The sky has its full colour a good twenty degrees up.
    vec3 light = mix(horizon.rgb, top.rgb, pow(clamp(way.y * 2.6, 0.0, 1.0), 0.75));
    color = vec4(mix(light, fogColor.rgb, 0.7 * fogColor.w * (1.0 - smoothstep(0.0, 0.1, way.y))), 0.0);
}
