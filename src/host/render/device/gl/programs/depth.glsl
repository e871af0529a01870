// Only how far things are: for shadows, and for what asks how deep the scene is.
//! draws * : ShadowCaster
//! draws * : PreDepth
//! draws * : LateDepth
//! draws * : SSSMaskPass
//! draws Velmara Shaders/Util/StaticShadowDepth
//! draws Hidden/CharacterDepth
//! when _ALPHATEST_ON
//! unset _MainTex white
//! unset _SrcBlend 1
//! unset _DstBlend 0
//! unset _ZWrite 1

layout(std140) uniform Values {
    vec4 _MainTex_ST;
    float _Cutoff;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
}
#else
in vec2 uv;
out vec4 result;

void main()
{
#ifdef HAS_ALPHATEST_ON
    if (texture(_MainTex, uv).a < _Cutoff) discard;
#endif
    result = vec4(1);
}
#endif
