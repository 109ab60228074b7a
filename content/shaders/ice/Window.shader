// What the hour sends in through a hole in the ice.
#ifdef VERTEX
out vec4 v_color;

void main()
{
    v_color = a_color * a_tint * u_color * vec4(u_fogColor.rgb * mix(vec3(1), u_sunColor.rgb, 0.5), 1);
    gl_Position = u_viewProjection * vec4(ToWorld(a_position), 1);
}
#else
in vec4 v_color;

void main() { o_color = v_color; }
#endif
