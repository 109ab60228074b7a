// Ground as it is seen from its side: bright where riders meet it, deeper and bluer below, in soft layers. The texture's y
// is the depth below the line; behind the line, on the surface, it is negative.
#ifdef VERTEX
uniform vec4 _OriginOffset;
out vec3 v_light;
out vec2 v_at; // depth, and where in the layers
out float v_fog;
out vec3 v_inShadows;

void main()
{
    vec3 world = ToWorld(a_position);
    v_light = Light(NormalToWorld(a_normal)) * a_tint.rgb * u_color.rgb;
    float x = world.x - _OriginOffset.x;
    v_at = vec2(a_uv.y, a_uv.y + 2.4 * sin(x * 0.045) + 3.5 * sin(x * 0.017 + 1.3) + 1.2 * sin(x * 0.11));
    v_fog = Fog(world) * u_fogColor.a;
    v_inShadows = ToShadows(world);
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
uniform vec4 _Edge;
uniform vec4 _Near;
uniform vec4 _Deep;
uniform vec4 _Surface;
uniform float _EdgeWidth;
uniform float _LayerHeight;
uniform float _Depth;
in vec3 v_light;
in vec2 v_at;
in float v_fog;
in vec3 v_inShadows;

void main()
{
    vec3 color;
    if (v_at.x < 0.0) {
        color = _Surface.rgb * mix(u_shadeColor.rgb, v_light, Sun(v_inShadows));
    } else {
        float layer = max(v_at.y, 0.0) / _LayerHeight;
        float step = floor(layer) + smoothstep(0.0, 0.06, fract(layer));
        color = mix(_Near.rgb, _Deep.rgb, clamp(mix(layer, step, 0.45) * _LayerHeight / _Depth, 0.0, 1.0));
        color = mix(_Edge.rgb, color, smoothstep(_EdgeWidth, _EdgeWidth * 1.25, v_at.x));
    }
    o_color = vec4(mix(color, u_fogColor.rgb, v_fog), 1);
}
#endif
