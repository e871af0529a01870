// Only how far things are: for shadows, and for what asks how deep the scene is.
#pragma draws * : ShadowCaster
#pragma draws * : PreDepth
#pragma draws * : LateDepth
#pragma draws * : SSSMaskPass
#pragma draws Velmara Shaders/Util/StaticShadowDepth
#pragma draws Hidden/CharacterDepth
#pragma when _ALPHATEST_ON
#pragma unset _MainTex white
#pragma unset _SrcBlend 1
#pragma unset _DstBlend 0
#pragma unset _ZWrite 1

values {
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
