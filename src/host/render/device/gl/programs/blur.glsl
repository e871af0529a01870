// A soft picture, first across and then up.
//! draws Hidden/PostProcessing/DualBlur
//! draws Hidden/Velmara Shaders/Util/GuassianBlur
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 1
//! unset _DstBlend 0
//! unset _DownSampleValue 1
//! unset _Offset 1

layout(std140) uniform Values {
    float _DownSampleValue, _Offset;  // pixels between two neighbours: a material has one of them
};
uniform sampler2D _MainTex;

/// What is hardly seen hardly colours its neighbours.
vec4 Weighed(vec2 at)
{
    vec4 color = texture(_MainTex, at);
    return vec4(color.rgb, 1) * (color.a + 0.001);
}

void main()
{
    vec2 step = (PASS == 0 ? vec2(TargetSize.z, 0) : vec2(0, TargetSize.w)) * _DownSampleValue * _Offset;
    vec4 sum = Weighed(uv) * 0.4 + (Weighed(uv + step) + Weighed(uv - step)) * 0.24 +
               (Weighed(uv + 2 * step) + Weighed(uv - 2 * step)) * 0.06;
    result = vec4(sum.rgb / sum.a, sum.a - 0.001);
}
