// Letters from a picture that holds, for each point, how far it is from the outline. The normal carries where the edge
// lies (0.5 is the letter itself, less is wider) and how soft it is.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;
out vec2 v_edge;

void main()
{
    v_color = a_color * a_tint * u_color;
    v_uv = a_uv;
    v_edge = a_normal.xy;
    gl_Position = u_viewProjection * vec4(ToWorld(a_position), 1);
}
#else
in vec4 v_color;
in vec2 v_uv;
in vec2 v_edge;

void main()
{
    float inside = texture(u_texture, v_uv).a;
    float blur = max(fwidth(inside) * 0.7, v_edge.y);
    o_color = vec4(v_color.rgb, v_color.a * smoothstep(v_edge.x - blur, v_edge.x + blur, inside));
}
#endif
