// How far the nearest surface of somebody is who fades, before he is drawn: else his inside shows.
//! draws * : Nearest
//! when _ALPHATEST_ON
//! unset _MainTex white
//! unset _ColorMask 0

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
    gl_Position.z += 2e-5 * gl_Position.w;  // the next program may round otherwise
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
    result = vec4(0);
}
#endif
