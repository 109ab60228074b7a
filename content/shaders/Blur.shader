// A picture across the whole screen, out of focus.
#ifdef VERTEX
out vec2 v_at;

void main()
{
    v_at = a_uv;
    gl_Position = vec4(a_position, 1);
}
#else
uniform float _Radius; // in heights of the screen
in vec2 v_at;

void main()
{
    vec2 size = vec2(textureSize(u_texture, 0));
    vec2 reach = _Radius * vec2(size.y / size.x, 1.0);
    vec3 sum = texture(u_texture, v_at).rgb;
    // A spiral of 24 places: evenly spread, and nowhere in line.
    for (int i = 1; i < 25; i++) {
        float angle = float(i) * 2.4;
        sum += texture(u_texture, v_at + reach * sqrt(float(i) / 24.0) * vec2(cos(angle), sin(angle))).rgb;
    }
    o_color = vec4(sum / 25.0, 1);
}
#endif
