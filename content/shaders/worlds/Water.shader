// Water that stands below the way, as clear as its own colours. It lies in the light of the hour, whichever way it
// faces, and shines a little by itself: it has to be seen at night, before the hero falls in.
#ifdef VERTEX
out vec4 v_color;

void main()
{
    vec3 world = ToWorld(a_position);
    vec3 lit = a_color.rgb * a_tint.rgb * u_color.rgb * mix(Hour(), vec3(1), 0.3);
    v_color = vec4(mix(lit, u_fogColor.rgb, Fog(world) * u_fogColor.a), a_color.a * a_tint.a * u_color.a);
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
in vec4 v_color;

void main() { o_color = v_color; }
#endif
