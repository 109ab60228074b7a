// Pictures without light: sprites, effects, far things.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;
out float v_fog;

void main()
{
    vec3 world = ToWorld(a_position);
    v_color = a_color * a_tint * u_color;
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
    vec4 color = texture(u_texture, v_uv) * v_color;
    o_color = vec4(mix(color.rgb, u_fogColor.rgb, v_fog), color.a);
}
#endif
