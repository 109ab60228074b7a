// The picture of a DepthCamera: what is near is bright.
#ifdef VERTEX
out vec2 v_at;

void main()
{
    v_at = a_uv;
    gl_Position = u_viewProjection * vec4(ToWorld(a_position), 1);
}
#else
uniform sampler2D _DepthTexture;
in vec2 v_at;

void main()
{
    vec4 depth = texture(_DepthTexture, v_at);
    o_color = vec4(vec3(1.0 - depth.r) * depth.a, 1);
}
#endif
