// Snow that boils: rows of billows, each before the one above it, and the sky between the highest. The texture's x is the
// way that the snow has come, its y leads from the ground (0) over the edge (0.5) to the back (1).
#ifdef VERTEX
out vec3 v_at; // the last one: whether the viewer looks down on it
out float v_fog;

void main()
{
    vec3 world = ToWorld(a_position);
    v_at = vec3(TextureAt(a_uv).x, a_uv.y * 2.0, clamp(u_cameraPosition.y - world.y, 0.0, 1.0));
    v_fog = Fog(world) * u_fogColor.a;
    gl_Position = u_viewProjection * vec4(world, 1);
}
#else
uniform vec4 _Shade;
uniform vec4 _Middle;
uniform float _Along; // billows, for each unit of the texture
uniform float _Rows;  // from the ground to the edge
in vec3 v_at;
in float v_fog;

vec3 Chance(vec2 cell)
{
    vec3 p = fract(vec3(cell.xyx) * vec3(0.1031, 0.1030, 0.0973));
    p += dot(p, p.yxz + 33.33);
    return fract((p.xxy + p.yzz) * p.zyx);
}

// Where the foremost billow faces, and how far inside of it this is; outside of all, 0.
vec4 Billow(vec2 at, float along)
{
    vec4 nearest = vec4(0, 1, 0, 0);
    // The lowest row stands in front. No billow rises more than 1.16 above its row.
    for (float row = floor(at.y - 0.16); row <= at.y + 1.0 && nearest.w == 0.0; row += 1.0) {
        float x = at.x + row * 0.37, cell = floor(x), lowest = 2.0;
        for (int side = -1; side <= 1; side++) {
            vec3 chance = Chance(vec2(mod(cell + float(side), along), row));
            float radius = 0.62 + 0.36 * chance.x;
            vec2 from = vec2(x - cell - float(side), at.y - row) - vec2(0.25 + 0.5 * chance.y, 0.3 * chance.z - 0.12);
            float inside = radius * radius - dot(from, from);
            // Within a row chance says which one does: if the nearest did, they would meet in straight lines.
            if (inside > 0.0 && chance.z < lowest) {
                lowest = chance.z;
                nearest = vec4(vec3(from, sqrt(inside)) / radius, inside);
            }
        }
    }
    return nearest;
}

void main()
{
    // Its back and the gaps between the highest billows are for those who look down on it.
    bool isSeenFromAbove = v_at.z > 0.5;
    if (v_at.y > 1.0 && !isSeenFromAbove)
        discard;
    if (v_at.y > 1.0) {
        o_color = vec4(mix(vec3(1), u_fogColor.rgb, v_fog), 1);
        return;
    }
    vec2 at = vec2(v_at.x * _Along, v_at.y * _Rows);
    vec4 large = Billow(at, _Along);
    if ((large.w == 0.0 || at.y > _Rows - 0.4 + 0.4 * large.z) && !isSeenFromAbove)
        discard;
    vec3 small = Billow(at * 2.0 + large.xy, _Along * 2.0).xyz;
    vec3 normal = large.xyz * 0.85 + small * 0.25;
    float light = normal.y * 0.75 + normal.x * 0.3 + normal.z * 0.35;
    vec3 color = mix(_Shade.rgb, _Middle.rgb, smoothstep(-0.4, 0.2, light));
    color = mix(color, vec3(1), smoothstep(0.3, 0.8, light));
    color = mix(_Shade.rgb, color, smoothstep(-0.4, 0.8, v_at.y));
    o_color = vec4(mix(color, u_fogColor.rgb, v_fog), 1);
}
#endif
