// Light that falls from a lamp past the picture of a character: how much of it comes through (red), and his shadow (green).
//! draws UI/Beams
//! when _SpotLight
//! when _RChannelAsAlpha
//! unset _ZTest 8
//! unset _SrcBlend 1
//! unset _DstBlend 1
//! unset _ShadowMap transparent
//! unset _Rotation 1 0 0 1

layout(std140) uniform Values {
    vec4 _Rect;          // the middle of the character's picture in the world of the interface
    vec4 _ShadowMap_ST;  // how often it would fit into the canvas
    vec4 _LightVec;      // towards the lamp
    vec4 _Rotation;      // of a wheel before the lamp: cosine, -sine, sine, cosine
};
uniform sampler2D _ShadowMap;

#ifdef VERTEX
out vec2 uv;
flat out vec2 lamp, middle;

vec2 OnScreen(vec2 place)
{
    vec4 clip = WorldToClip * vec4(place, _Rect.z, 1);
    return clip.xy / clip.w * 0.5 + 0.5;
}

void main()
{
    const float LampDistance = 2;
    uv = uv0.xy * 1.5 - 0.25;  // beyond the ragged sides of the grid
    gl_Position = vec4(uv * 2 - 1, 0, 1);
    lamp = OnScreen(_LightVec.xy / max(vec2(_LightVec.z, length(_LightVec.xz)), 0.1) * LampDistance);
    middle = OnScreen(_Rect.xy);
}
#else
in vec2 uv;
flat in vec2 lamp, middle;
out vec4 result;

float CharacterAt(vec2 at)
{
    vec2 shape = vec2(TargetSize.x / TargetSize.y, 1);
    vec2 on = mat2(_Rotation.xy, _Rotation.zw) * ((at - middle) * shape) / shape * _ShadowMap_ST.xy + 0.5;
    if (any(lessThan(on, vec2(0))) || any(greaterThan(on, vec2(1)))) return 0.0;
#ifdef HAS_RChannelAsAlpha
    return texture(_ShadowMap, on).r;
#else
    return texture(_ShadowMap, on).a;
#endif
}

void main()
{
    const int Steps = 64;  // fewer would show him several times
    vec2 way = lamp - uv;
    float hidden = 0;
    for (int i = 0; i < Steps; ++i) hidden += CharacterAt(uv + way * ((float(i) + 0.5) / float(Steps) * 0.8));
    hidden = clamp(hidden * 4 / float(Steps), 0, 1);
#ifdef HAS_SpotLight
    way.x *= TargetSize.x / TargetSize.y;
    float angle = atan(way.y, way.x), distance = length(way);
    float beams = 0.6 + 0.25 * sin(angle * 17) + 0.15 * sin(angle * 41 + 1);
    result = vec4(beams * exp(-distance * 1.6) * (1 - hidden), 0, 0, 0);
#else
    result = vec4(0, hidden, 0, 0);
#endif
}
#endif
