layout(location = 0) in vec3 place;

void main()
{
    gl_Position = toScreen * vec4(place, 1.0);
}
