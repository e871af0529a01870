// How much of each pixel a character covers, for pictures without alpha of their own.
//! draws Hidden/Velmara Shaders/Util/Separate Alpha Geometry
//! when _BURNEFFECT_ON
//! unset _Color 1 0 0 1
//! unset _MainTex white
//! unset _SrcBlend 0
//! unset _DstBlend 0

layout(std140) uniform Values {
    vec4 _Color, _MainTex_ST;
    vec4 _DissolveParam;  // how much of it is gone, from 0 to 1
    float _Cutout;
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
    if (texture(_MainTex, uv).a < _Cutout) discard;
#ifdef HAS_BURNEFFECT_ON
    Burning(uv, _DissolveParam);
#endif
    result = _Color;
}
#endif
