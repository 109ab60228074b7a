// What stands in the sun's way, and how far it is from there. One channel has steps of half a metre and more, which would
// tear the edges of shadows: so three channels share the way.
#ifdef VERTEX
out float v_depth;

void main()
{
    gl_Position = u_viewProjection * vec4(ToWorld(a_position), 1);
    v_depth = gl_Position.z * 0.5 + 0.5;
}
#else
in float v_depth;

void main() { o_color = vec4(1, clamp(v_depth * 3.0 - vec3(0, 1, 2), 0.0, 1.0)); }
#endif
