// The picture of a character in a panel. Its alpha may lie in a picture of its own.
//! draws UI/Avatar : DEFAULT
//! when _SEPARATE_ALPHA
//! when _SoftMask
//! when _FilterColor
//! when _UIAVATAR_TRANSPARENT_ALPHA_BLEND
//! when _GRAB_BKG
//! when _CORRECT_ALPHA
//! when _Bloom_Settings
//! unset _MainTex white
//! unset _Color 1 1 1 1
//! unset _RendererColor 1 1 1 1
//! unset _UVRect 0 0 1 1
//! unset _BloomTexLocal black
//! unset _SrcBlendAlpha 1

layout(std140) uniform Values {
    vec4 _Color, _RendererColor, _UVRect;
    vec4 _Bloom_Settings;  // y: how strong the character glows
    vec4 _ClipRect;
    mat4 _ClipSpace;
};
uniform sampler2D _MainTex, _SeparateAlphaTex, _SoftMask, _BloomTexLocal;

#ifdef VERTEX
out vec2 uv, place;
out vec4 tint;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = PictureUv();
    place = PlaceInMask(_ClipSpace, vec4(position, 1));
    tint = Tint() * _Color * _RendererColor;
}
#else
in vec2 uv, place;
in vec4 tint;
out vec4 result;

void main()
{
    if (IsCutAway(_ClipRect, place)) discard;
#ifdef HAS_Bloom_Settings
    result = texture(_BloomTexLocal, uv) * _Bloom_Settings.y;
#else
    result = texture(_MainTex, uv);
#endif
#ifdef HAS_SEPARATE_ALPHA
    result.a = texture(_SeparateAlphaTex, uv).r;
#endif
#ifdef HAS_GRAB_BKG  // its alpha is how much shows through
    result.a = 1 - result.a;
#endif
#if defined(HAS_CORRECT_ALPHA) && (defined(HAS_GRAB_BKG) || !defined(HAS_UIAVATAR_TRANSPARENT_ALPHA_BLEND))
    result.a = max(result.a, min(max(result.r, max(result.g, result.b)), 1));  // light that was added covers, too
    result.rgb /= max(result.a, 0.004);                                        // it counts already, and will again
#endif
    float share = tint.a;
#ifdef HAS_SoftMask
    share *= texture(_SoftMask, (uv - _UVRect.xy) / _UVRect.zw).r;
#endif
    result.rgb = Greyed(result.rgb * tint.rgb);
#if defined(HAS_UIAVATAR_TRANSPARENT_ALPHA_BLEND) && !defined(HAS_GRAB_BKG)
    result = mix(vec4(0, 0, 0, 1), result, share);  // its alpha is how much shows through
#else
    result.a *= share;
#endif
}
#endif
