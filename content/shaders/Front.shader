// As Lit, for houses right behind the way: what looks at us lies in the shade of the eaves, so that riders stand out.
// Their lights and their snow are as bright as ever.
#ifdef VERTEX
uniform vec4 _Shade;
out vec4 v_color;

void main()
{
    vec3 world = ToWorld(a_position);
    vec3 normal = NormalToWorld(a_normal);
    vec3 lit = a_color.rgb * a_tint.rgb * u_color.rgb * Light(normal);
    float white = smoothstep(0.7, 0.85, min(min(a_color.r, a_color.g), a_color.b));
    if (dot(a_normal, a_normal) > 0.1)
        lit *= mix(vec3(1), _Shade.rgb, smoothstep(0.4, 0.8, -normal.z) * (1.0 - white));
    v_color = vec4(mix(lit, u_fogColor.rgb, Fog(world) * u_fogColor.a), a_color.a * a_tint.a * u_color.a);
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in vec4 v_color;

void main() { o_color = v_color; }
#endif
