// Trails, streaks and lines: solid along their middle, soft at their edges and where they begin.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;

void main()
{
    vec3 world = ToWorld(a_position);
    vec4 color = a_color * a_tint * u_color;
    v_color = vec4(mix(color.rgb, u_fogColor.rgb, Fog(world) * u_fogColor.a), color.a);
    v_uv = a_uv;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
uniform float _Softness; // share of each half
in vec4 v_color;
in vec2 v_uv;

void main()
{
    float fromEdge = 1.0 - abs(v_uv.y * 2.0 - 1.0);
    float soft = smoothstep(0.0, max(_Softness, 0.001), fromEdge) * smoothstep(0.0, 0.04, v_uv.x);
    o_color = vec4(v_color.rgb, v_color.a * soft);
}
#endif
