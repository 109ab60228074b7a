// Round dots that need no picture: snow, spray, smoke, shadows. _Hardness 1 is a disc with a crisp edge.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;

void main()
{
    vec3 world = ToWorld(a_position);
    vec4 color = a_color * a_tint * u_color;
    v_color = vec4(mix(color.rgb, u_fogColor.rgb, Fog(world) * u_fogColor.a), color.a);
    v_uv = a_uv * 2.0 - 1.0;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
uniform float _Hardness;
in vec4 v_color;
in vec2 v_uv;

void main()
{
    float inside = 1.0 - dot(v_uv, v_uv);
    o_color = vec4(v_color.rgb, v_color.a * smoothstep(0.0, mix(1.0, 0.15, _Hardness), inside));
}
#endif
