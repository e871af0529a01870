// A soft picture, first across and then up.
//! draws Hidden/PostProcessing/DualBlur
//! draws Hidden/Velmara Shaders/Util/GuassianBlur
//! draws Hidden/Velmara Shaders/Util/Offscreen Blur
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 1
//! unset _DstBlend 0
//! unset _DownSampleValue 1

layout(std140) uniform Values {
    float _DownSampleValue;  // pixels between two neighbours
};
uniform sampler2D _MainTex;

void main()
{
    vec2 step = (PASS == 0 ? vec2(TargetSize.z, 0) : vec2(0, TargetSize.w)) * _DownSampleValue;
    result = texture(_MainTex, uv) * 0.4 + (texture(_MainTex, uv + step) + texture(_MainTex, uv - step)) * 0.24 +
             (texture(_MainTex, uv + 2 * step) + texture(_MainTex, uv - 2 * step)) * 0.06;
}
