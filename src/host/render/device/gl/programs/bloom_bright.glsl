// Keeps what is bright enough to glow.
#pragma draws Hidden/PostProcessing/Bloom : 0
#pragma draws Hidden/PostProcessing/Bloom : 5
#pragma draws Hidden/SOGBloom : Threshold
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _InputTexture black

values {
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
