// Printed cloth in the sun: its texture runs along it.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;
out float v_fog;

void main()
{
    vec3 world = ToWorld(a_position);
    vec4 color = a_color * a_tint * u_color;
    v_color = vec4(color.rgb * Light(NormalToWorld(a_normal)), color.a);
    v_uv = TextureAt(a_uv);
    v_fog = Fog(world) * u_fogColor.a;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in vec4 v_color;
in vec2 v_uv;
in float v_fog;

void main()
{
    vec3 color = texture(u_texture, v_uv).rgb * v_color.rgb;
    o_color = vec4(mix(color, u_fogColor.rgb, v_fog), v_color.a);
}
#endif
