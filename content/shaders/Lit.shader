// Faceted things in the sun. The light is the same all over a facet, so corners can carry it.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;

void main()
{
    vec3 world = ToWorld(a_position);
    vec3 lit = a_color.rgb * a_tint.rgb * u_color.rgb * Light(NormalToWorld(a_normal));
    v_color = vec4(mix(lit, u_fogColor.rgb, Fog(world) * u_fogColor.a), a_color.a * a_tint.a * u_color.a);
    v_uv = TextureAt(a_uv);
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in vec4 v_color;
in vec2 v_uv;

void main() { o_color = v_color; }
#endif
