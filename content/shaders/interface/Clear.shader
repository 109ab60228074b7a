// Pictures of the interface whose "_Alpha" says how much of them is seen.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;

void main()
{
    v_color = a_color * a_tint * u_color;
    v_uv = TextureAt(a_uv);
    gl_Position = u_viewProjection * vec4(ToWorld(a_position), 1);
}
#else
uniform float _Alpha;
in vec4 v_color;
in vec2 v_uv;

void main() { o_color = texture(u_texture, v_uv) * v_color * vec4(1, 1, 1, _Alpha); }
#endif
