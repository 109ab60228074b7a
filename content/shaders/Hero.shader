// As Lit, for the hero, who must be found at a glance in every hour: most of his colours stay as they are by day, and what
// is turned away from the eye, and up, catches the sky.
#ifdef VERTEX
out vec4 v_color;

void main()
{
    vec3 world = ToWorld(a_position), normal = NormalToWorld(a_normal);
    vec3 light = mix(Light(normal), vec3(1), 0.65);
    float edge = (1.0 - abs(dot(normal, u_cameraForward))) * clamp(normal.y + 0.35, 0.0, 1.0);
    vec3 color = a_color.rgb * a_tint.rgb * u_color.rgb * light;
    color += (1.0 - color) * u_sunColor.rgb * (dot(a_normal, a_normal) < 0.1 ? 0.0 : 0.45 * edge);
    v_color = vec4(mix(color, u_fogColor.rgb, Fog(world) * u_fogColor.a), a_color.a * a_tint.a * u_color.a);
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in vec4 v_color;

void main() { o_color = v_color; }
#endif
