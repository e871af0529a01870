// What stands in the sky: sun, moon, stars and painted hills.
//! draws Sky/SunAndMoon
//! when _ChangeAlpha
//! unset _SrcBlend 5
//! unset _DstBlend 10
//! unset _ZWrite 0
//! unset _MainTex white
//! unset _Color 0.5 0.5 0.5 1
//! unset _TintColor 1 1 1 1
//! unset _Alpha 1
//! unset _ChangeAlpha 1
//! unset _Brightness 1

layout(std140) uniform Values {
    vec4 _Color, _TintColor, _MainTex_ST;
    float _Alpha, _Brightness, _ChangeAlpha;  // the latter of painted hills
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;
out vec4 tint;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    gl_Position = (WorldToClip * world).xyww;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    float seen = 1 - FogInSky(world.xyz - CameraPlace.xyz).a;
#ifdef HAS_ChangeAlpha
    seen *= 1 + _PaintingSkyAlphaAdd;
#endif
    tint = color * _Color * _TintColor * vec4(vec3(2 * _Brightness), _Alpha * _ChangeAlpha * seen);
}
#else
in vec2 uv;
in vec4 tint;
out vec4 result;

void main()
{
    result = texture(_MainTex, uv) * tint;
}
#endif
