// What stands in the sun's way, and how far it is from there.
#ifdef VERTEX
out float v_depth;

void main()
{
    gl_Position = u_viewProjection * vec4(ToWorld(a_position), 1);
    v_depth = gl_Position.z * 0.5 + 0.5;
}
#else
in float v_depth;

void main() { o_color = vec4(1, v_depth, 0, 1); }
#endif
