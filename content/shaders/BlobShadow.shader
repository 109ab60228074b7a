// A soft, round shadow in the colour that shadows have on this ground and at this hour.
#ifdef VERTEX
out float v_strength;
out vec2 v_uv;

void main()
{
    vec3 world = ToWorld(a_position);
    v_strength = (a_color * a_tint * u_color).a * (1.0 - Fog(world) * u_fogColor.a);
    v_uv = a_uv * 2.0 - 1.0;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in float v_strength;
in vec2 v_uv;

void main()
{
    float inside = 1.0 - dot(v_uv, v_uv);
    vec3 shade = min(u_shadeColor.rgb / max(u_sunColor.rgb, vec3(0.01)), vec3(1));
    // Faint, as most of the time it lies on the shadow that the sun throws.
    o_color = vec4(mix(vec3(1), shade, 0.6 * v_strength * smoothstep(0.0, 0.75, inside)), 1);
}
#endif
