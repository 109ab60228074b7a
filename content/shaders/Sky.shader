// Evening from top to horizon, with a low sun and its glow.
#ifdef VERTEX
out vec2 v_at;
void main()
{
    v_at = a_uv;
    gl_Position = vec4(a_position, 1);
}
#else
uniform vec4 _Top;
uniform vec4 _High;
uniform vec4 _Low;
uniform vec4 _Horizon;
uniform vec4 _Sun;
uniform float _SunX;
uniform float _SunY;
uniform float _SunSize;
uniform float _HorizonY;
in vec2 v_at;

void main()
{
    float up = clamp((v_at.y - _HorizonY) / (1.0 - _HorizonY), 0.0, 1.0);
    vec3 color = mix(_Horizon.rgb, _Low.rgb, smoothstep(0.0, 0.2, up));
    color = mix(color, _High.rgb, smoothstep(0.12, 0.5, up));
    color = mix(color, _Top.rgb, smoothstep(0.4, 1.0, up));
    vec2 away = (v_at - vec2(_SunX, _SunY)) * vec2(abs(dFdy(v_at.y) / dFdx(v_at.x)), 1.0);
    float distance = length(away);
    // Light on light: blue turns rosy rather than grey.
    color += (1.0 - color) * _Sun.rgb * (0.75 * pow(max(0.0, 1.0 - distance / 0.8), 2.0));
    color = mix(color, vec3(1.0, 0.97, 0.86), smoothstep(_SunSize, _SunSize - 0.006, distance));
    o_color = vec4(color, 1);
}
#endif
