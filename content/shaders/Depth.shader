// How far away everything is, as a share of _MaxDepth. What is seen where there is nothing is green.
#ifdef VERTEX
out float v_away;
uniform float _MaxDepth;

void main()
{
    vec3 world = ToWorld(a_position);
    v_away = dot(world - u_cameraPosition, u_cameraForward) / _MaxDepth;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in float v_away;

void main() { o_color = vec4(clamp(v_away, 0.0, 1.0), 0, 0, 1); }
#endif
