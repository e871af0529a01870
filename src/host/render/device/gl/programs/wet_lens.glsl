// Rain on the screen: drops that stick to it or run down, and where its material says so, the trails that they leave.
//! draws Effect/ScreenSpaceRain
//! when _ENABLE_DRIP
//! when _ENABLE_MOBILE_DRIP
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _RainMaskParams;                // y: the height about which it rains, z: how far from there, w: how sharp the edge is
    vec4 _RaindropParams;                // how bright drops are: y, those that stick; z, those that run
    vec4 _DripParams2, _DripParams3;     // w: the same of large and small ones that leave trails; the latter's z: of the trails
    vec4 _MobileDripParams;              // w: the same of trails, on a phone
    float _RainAlpha;
};
uniform sampler2D _ScreenRainTexture, _ScreenBlurRainTexture;  // what lies behind, sharp and soft

#ifdef VERTEX
out vec2 uv;

void main()
{
    gl_Position = vec4(position.xy, 0, 1);
    uv = position.xy * 0.5 + 0.5;
}
#else
in vec2 uv;
out vec4 result;

/// From the middle of the drop near there, and how much it covers. Each column has a pace of its own.
vec3 DropAt(vec2 at, float pace)
{
    float column = fract(sin(floor(at.x) * 127.1) * 43758.5453);
    at.y += Clock.x * pace * (0.2 + column) + column * 7;
    float chance = fract(sin(dot(floor(at), vec2(269.5, 183.3))) * 43758.5453);
    vec2 way = fract(at) - 0.5 - (chance - 0.5) * vec2(0.5, 0.2);
    return vec3(way, smoothstep(0.25, 0.15, length(way * vec2(1.6, 1))) * step(0.6, chance));
}

/// Lays a drop, which bends what is behind it and is brighter below, over the others.
void Add(vec3 drop, float brightness)
{
    vec3 behind = texture(_ScreenRainTexture, uv - drop.xy * 0.2).rgb;
    result = mix(result, vec4(behind * (0.9 - 0.5 * drop.y) * brightness, 1), drop.z);
}

void main()
{
    vec2 at = uv * vec2(14 * TargetSize.x * TargetSize.w, 7);
    result = vec4(0);
#if defined(HAS_ENABLE_DRIP) || defined(HAS_ENABLE_MOBILE_DRIP)
#ifdef HAS_ENABLE_MOBILE_DRIP
    float large = _MobileDripParams.w, small = large, trails = large;
#else
    float large = _DripParams2.w, small = _DripParams3.w, trails = _DripParams3.z;
#endif
    vec3 drip = DropAt(at * vec2(1, 0.3), 0.5);
    float trail = smoothstep(0.12, 0.05, abs(drip.x)) * smoothstep(0, 0.1, drip.y) * (0.5 - drip.y);
    result = vec4(texture(_ScreenBlurRainTexture, uv).rgb * trails, trail);
    Add(DropAt(at * 3, 0.5), small);
    Add(DropAt(at * 0.7, 0.5), large);
#endif
    Add(DropAt(at * 1.7, 0), _RaindropParams.y);
    Add(DropAt(at, 1), _RaindropParams.z);
    float inside = (_RainMaskParams.z - abs(uv.y - _RainMaskParams.y)) / max(_RainMaskParams.z * (1 - _RainMaskParams.w), 0.001);
    result.a *= _RainAlpha * clamp(inside, 0, 1);
}
#endif
