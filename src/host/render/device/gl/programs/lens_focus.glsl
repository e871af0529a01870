// How blurred a lens shows what lies there: from -1 before its focus to 1 behind it.
//! draws DepthOfFieldCoC : KMainPhysical
//! draws DepthOfFieldCoC : KMainManual
//! fills _OutputCoCTexture
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _CameraDepthTexture black

layout(std140) uniform Values {
    vec4 _Params;  // the focus and the widest blur; or where the near blur begins and ends, and then the far one
};
uniform sampler2D _CameraDepthTexture;

void main()
{
    float depth = texture(_CameraDepthTexture, uv).r, ahead = AheadAt(depth);
    float blur = (1 - _Params.x / ahead) * abs(_Params.y) * 8;  // a real lens would hardly blur what is metres away
    if (_Params.w > 0) {
        vec2 sides = clamp((ahead - _Params.xz) / max(_Params.yw - _Params.xz, 0.00001), 0, 1);
        blur = sides.x - 1 + sides.y;
    }
    result = vec4(depth > 0 ? clamp(blur, -1, 1) : 0);  // 0 where the picture's quality has no depth to read
}
