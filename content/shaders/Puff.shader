// Billows of snow that need no picture: five balls grown together. They turn, and the sun stays where it is.
#ifdef VERTEX
out vec4 v_color;
out vec2 v_uv;

void main()
{
    vec3 world = ToWorld(a_position);
    vec4 color = a_color * a_tint * u_color;
    v_color = vec4(mix(color.rgb, u_fogColor.rgb, Fog(world) * u_fogColor.a), color.a);
    v_uv = a_uv * 2.0 - 1.0;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
uniform vec4 _Shade;
uniform vec4 _Middle;
uniform float _Spread; // how far the smaller ones stand off
in vec4 v_color;
in vec2 v_uv;

// Where they are, and how large.
const vec3 balls[5] = vec3[](vec3(-0.06, -0.02, 0.66), vec3(0.45, 0.32, 0.42), vec3(-0.3, 0.5, 0.4),
                             vec3(-0.56, -0.2, 0.4), vec3(0.26, -0.5, 0.42));

void main()
{
    vec4 sum = vec4(0);
    float inside = -1.0;
    for (int i = 0; i < 5; i++) {
        vec2 from = v_uv - balls[i].xy * _Spread;
        float left = balls[i].z * balls[i].z - dot(from, from);
        inside = max(inside, left);
        float height = sqrt(max(left, 0.0));
        // They melt into each other: cut off where the nearer one changes, they would meet in straight lines.
        float share = step(0.0, left) * exp(9.0 * height);
        sum += vec4(from, height, balls[i].z) / balls[i].z * share;
    }
    vec3 normal = sum.xyz / max(sum.w, 1e-6);
    // Up and right on the screen, in the puff's own directions.
    vec2 right = normalize(dFdx(v_uv)), up = normalize(dFdy(v_uv));
    float light = dot(normal.xy, up) * 0.75 + dot(normal.xy, right) * 0.3 + normal.z * 0.35;
    vec3 color = mix(_Shade.rgb, _Middle.rgb, smoothstep(-0.45, -0.05, light));
    color = mix(color, vec3(1), smoothstep(0.1, 0.4, light));
    o_color = vec4(color * v_color.rgb, v_color.a * smoothstep(0.0, 0.05, inside));
}
#endif
