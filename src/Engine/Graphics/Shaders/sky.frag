in vec2 uv;
out vec4 color;

uniform mat4 toWorld;
uniform vec4 top;
uniform vec4 horizon;

void main()
{
    vec4 farPoint = toWorld * vec4(uv * 2.0 - 1.0, 1.0, 1.0);
    vec3 direction = normalize(farPoint.xyz / farPoint.w - eye.xyz);
    // The sky reaches its top colour 23 degrees above the horizon.
    vec3 light = mix(horizon.rgb, top.rgb, pow(clamp(direction.y * 2.6, 0.0, 1.0), 0.75));
    color = vec4(mix(light, fogColor.rgb, 0.7 * fogColor.w * (1.0 - smoothstep(0.0, 0.1, direction.y))), 0.0);
}
