// Keeps what is bright enough to glow.
//! draws Hidden/PostProcessing/Bloom : 0
//! draws Hidden/PostProcessing/Bloom : 5
//! draws Hidden/SOGBloom : Threshold
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black

layout(std140) uniform Values {
    float _Threshold;
    vec4 _Curve;  // where it begins, how wide the slope is, and how steep
};
uniform sampler2D _InputTexture;

void main()
{
    vec3 color = min(texture(_InputTexture, uv).rgb, vec3(16));
    float brightness = max(color.r, max(color.g, color.b));
    float slope = clamp(brightness - _Curve.x, 0, _Curve.y);
    result = vec4(color * max(_Curve.z * slope * slope, brightness - _Threshold) / max(brightness, 0.0001), 1);
}
