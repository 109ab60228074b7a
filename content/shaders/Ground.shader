// Ground as it is seen from its side: bright where riders meet it, deeper and bluer below, in soft layers. The texture's y
// is the depth below the line; behind the line, on the surface, it is negative.
#ifdef VERTEX
uniform vec4 _OriginOffset;
uniform float _JointWidth; // this far from its ends it turns into the ground of its neighbours; 0 where it never does
out float v_joint;
out vec3 v_light; // on the cut that of the hour, wherever the sun stands
out vec4 v_at; // along, depth, where in the layers, and how deep the new snow is
out float v_fog;
out vec3 v_inShadows;

void main()
{
    vec3 world = ToWorld(a_position);
    v_light = (a_normal.z < -0.5 ? Hour() : Light(NormalToWorld(a_normal))) * a_tint.rgb * u_color.rgb;
    float x = world.x - _OriginOffset.x;
    v_joint = _JointWidth > 0.0 ? 1.0 - smoothstep(0.0, _JointWidth, a_uv.x) : 0.0;
    v_at = vec4(x, a_uv.y, a_uv.y + 2.4 * sin(x * 0.045) + 3.5 * sin(x * 0.017 + 1.3) + 1.2 * sin(x * 0.11),
                2.3 + 0.7 * (sin(x * 0.19) + 0.55 * sin(x * 0.47 + 1.0)));
    v_fog = Fog(world) * u_fogColor.a;
    v_inShadows = ToShadows(world);
    // The surface has no layers: how steep it is instead, 0 level and 1 a wall, and how high.
    if (a_normal.z > -0.5)
        v_at.zw = vec2(smoothstep(0.72, 0.5, NormalToWorld(a_normal).y), world.y - _OriginOffset.y);
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
uniform vec4 _Edge;
uniform vec4 _Near;
uniform vec4 _Deep;
uniform vec4 _Surface;
uniform vec4 _JointNear;
uniform vec4 _JointDeep;
uniform float _EdgeWidth;
uniform float _JointEdgeWidth; // its neighbours'; 0 where it is as wide as its own
uniform float _LayerHeight;
uniform float _Depth;
uniform float _Walls; // 1: built of stones where it drops
in float v_joint;
in vec3 v_light;
in vec4 v_at;
in float v_fog;
in vec3 v_inShadows;

float Chance(vec3 cell) { return fract(sin(dot(cell, vec3(12.9898, 78.233, 37.719))) * 4375.85); }

void main()
{
    vec3 color;
    if (v_at.y < 0.0) {
        color = _Surface.rgb;
        if (v_at.z > 0.0 && v_at.y < -0.2) {
            // Where it drops the snow has broken off, or somebody has built a wall. Right at the line this may still be
            // a pixel of the cut.
            float row = v_at.w / 1.7, low = floor(row), along = v_at.y / 4.5 + Chance(vec3(low, 2, 0));
            float joint = mix(0.84, 1.0, smoothstep(0.0, 0.14, row - low));
            if (_Walls < 0.5) {
                row = v_at.w / 5.0 + 0.5 * abs(fract(v_at.y / 13.0) * 2.0 - 1.0), low = floor(row);
                along = v_at.y / 7.0 + 0.6 * (row - low) + Chance(vec3(low, 2, 0));
                joint = fract(along) + row - low > 1.0 ? 1.0 : 0.94;
            }
            float chance = Chance(vec3(floor(along), low, 3));
            color = mix(color, mix(_Near.rgb, _Deep.rgb, 0.1 + 0.35 * chance) * joint, v_at.z);
        }
        color *= mix(u_shadeColor.rgb, v_light, Sun(v_inShadows));
    } else {
        vec3 near = mix(_Near.rgb, _JointNear.rgb, v_joint);
        // Packed snow breaks into great facets; each winter's layer is lightest at its top. New snow lies on it and
        // throws a little shade.
        float row = v_at.y / 7.0 + 0.25 * abs(fract(v_at.x / 41.0) * 2.0 - 1.0), low = floor(row), inRow = row - low;
        float along = v_at.x / 15.0 + mix(Chance(vec3(low, 1, 0)), Chance(vec3(low + 1.0, 1, 0)), inRow) * 0.9;
        float chance = Chance(vec3(floor(along + row * 0.5), floor(along - row * 0.5), low));
        float layer = max(v_at.z, 0.0) / _LayerHeight + 0.12 * chance, inside = fract(layer);
        float deep = (layer - inside + 0.35 + 0.5 * inside) * _LayerHeight / _Depth;
        color = mix(near, mix(_Deep.rgb, _JointDeep.rgb, v_joint), clamp(deep, 0.0, 1.0)) * (0.91 + 0.14 * chance);
        float under = v_at.y - v_at.w;
        vec3 fresh = mix(_Edge.rgb, near, 0.2 + 0.5 * v_at.y / v_at.w);
        color = under < 0.0 ? fresh : color * mix(0.86, 1.0, smoothstep(0.0, 0.9, under));
        color *= v_light;
        float edge = mix(_EdgeWidth, _JointEdgeWidth > 0.0 ? _JointEdgeWidth : _EdgeWidth, v_joint);
        color = mix(_Edge.rgb, color, smoothstep(edge, edge * 1.25, v_at.y));
    }
    o_color = vec4(mix(color, u_fogColor.rgb, v_fog), 1);
}
#endif
