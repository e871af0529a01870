// Only how far things are: for shadows, and for what asks how deep the scene is. Skin asks by its _ColorMask to be marked as well.
//! draws * : ShadowCaster
//! draws * : PreDepth
//! draws * : LateDepth
//! draws * : SSSMaskPass
//! draws Velmara Shaders/Util/StaticShadowDepth
//! draws Hidden/CharacterDepth
//! when _ALPHATEST_ON
//! when _BURNEFFECT_ON
//! when _Alpha
//! when _MainColor
//! when _Effect_Range
//! when _HAT_ON
//! when _LateDepth
//! unset _Alpha 1
//! unset _MainColor 1 1 1 1
//! unset _Color 1 1 1 1
//! unset _Effect_Range 1
//! unset _MainTex white
//! unset _SrcBlend 1
//! unset _DstBlend 0
//! unset _ZWrite 1
//! unset _ColorMask 0

layout(std140) uniform Values {
    vec4 _MainTex_ST;
    vec4 _DissolveParam;  // how much of it is gone, from 0 to 1
    vec4 _HatLine;        // see hair.glsl
    vec4 _MainColor;      // hair fades by its last part
    vec4 _Color;          // scenery, too
    float _Cutoff, _Alpha, _Effect_Range;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;
#ifdef HAS_HAT_ON
out float inHat;
#endif

void main()
{
#ifdef HAS_HAT_ON
    inHat = dot(position, normalize(_HatLine.xyz + vec3(0, 1e-6, 0))) - _HatLine.w;
#endif
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
}
#else
in vec2 uv;
#ifdef HAS_HAT_ON
in float inHat;
#endif
out vec4 result;

void main()
{
#ifdef HAS_HAT_ON
    if (inHat > 0) discard;
#endif
#ifdef FADES
    if (Fade == 0) discard;  // what is only thinned out keeps its shadow
#endif
#if defined(HAS_Alpha) || defined(HAS_MainColor) || defined(HAS_Effect_Range)
    // By fours, which the soft edge of shadows melts together.
    if (dot(mod(floor(gl_FragCoord.xy), 2), vec2(0.5, 0.25)) + 0.125 >= _Alpha * _MainColor.a * _Effect_Range) discard;
#endif
#ifdef HAS_LateDepth
    if (_Color.a == 0) discard;
#endif
#ifdef HAS_ALPHATEST_ON
    if (texture(_MainTex, uv).a < _Cutoff) discard;
#endif
#ifdef HAS_BURNEFFECT_ON
    Burning(uv, _DissolveParam);
#endif
    result = vec4(1);
}
#endif
