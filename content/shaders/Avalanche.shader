// Snow that boils: billows of all sizes, each a ball in the sun, that roll along and rise above the edge. The texture's x
// is the way that the snow has come, its y leads from the ground (0) over the edge (0.5) to the back (1).
#ifdef VERTEX
out vec2 v_at;
out float v_fog;

void main()
{
    vec3 world = ToWorld(a_position);
    v_at = TextureAt(a_uv);
    v_fog = Fog(world) * u_fogColor.a;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
uniform vec4 _Bright;
uniform vec4 _Dark;
uniform float _Along; // billows, for each unit of the texture
uniform float _Up;
in vec2 v_at;
in float v_fog;

vec2 Chance(vec2 cell)
{
    vec3 p = fract(vec3(cell.xyx) * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yzx + 33.33);
    return fract((p.xx + p.yz) * p.zy);
}

// The nearest billow: from its middle to here. They come again with every unit of the texture.
vec2 Billow(vec2 at, float along)
{
    vec2 cell = floor(at), nearest = vec2(9);
    for (int y = -1; y <= 1; y++)
        for (int x = -1; x <= 1; x++) {
            vec2 other = cell + vec2(x, y);
            vec2 from = at - other - 0.2 - 0.6 * Chance(vec2(mod(other.x, along), other.y));
            if (dot(from, from) < dot(nearest, nearest))
                nearest = from;
        }
    return nearest;
}

void main()
{
    vec2 at = vec2(v_at.x, min(v_at.y, 1.0 - v_at.y) * 2.0) * vec2(_Along, _Up);
    vec2 large = Billow(at, _Along);
    vec2 small = Billow(at * 2.0 + large, _Along * 2.0);
    float height = at.y / _Up;
    float light = 0.62 + 0.38 * clamp(dot(large, vec2(0.45, 0.95)) * 1.2, -1.0, 1.0) +
                  0.13 * clamp(dot(small, vec2(0.45, 0.95)) * 1.5, -1.0, 1.0);
    light = clamp(light * mix(0.55, 1.1, height), 0.0, 1.0);
    vec3 color = mix(_Dark.rgb, _Bright.rgb, light);
    o_color = vec4(mix(color, u_fogColor.rgb, v_fog), 1);
}
#endif
