// As Lit, for figures that must be found at a glance in every hour: the hero, and those that he rides, meets and flees.
// Most of their colours stay as they are by day, and what is turned away from the eye, and up, catches the sky.
#ifdef VERTEX
out vec4 v_color;

void main()
{
    vec3 world = ToWorld(a_position), normal = NormalToWorld(a_normal);
    bool shines = dot(a_normal, a_normal) < 0.1;
    vec3 day = mix(vec3(0.7, 0.74, 0.92), vec3(1), smoothstep(-0.15, 0.55, -dot(normal, u_sunDirection)));
    vec3 light = shines ? vec3(1) : mix(Light(normal), day, 0.65);
    float edge = shines ? 0.0 : (1.0 - abs(dot(normal, u_cameraForward))) * clamp(normal.y + 0.35, 0.0, 1.0);
    vec3 color = a_color.rgb * a_tint.rgb * u_color.rgb * light;
    color += (1.0 - color) * u_sunColor.rgb * (0.45 * edge);
    v_color = vec4(mix(color, u_fogColor.rgb, Fog(world) * u_fogColor.a), a_color.a * a_tint.a * u_color.a);
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in vec4 v_color;

void main() { o_color = v_color; }
#endif
