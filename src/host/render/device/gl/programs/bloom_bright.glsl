// Keeps what is bright enough to glow.
//! draws Hidden/PostProcessing/Bloom : 0
//! draws Hidden/PostProcessing/Bloom : 5
//! draws Hidden/SOGBloom : Threshold
//! when _BloomThreshold
//! when _CameraDepthTexture
//! when ANTI_FLICKER
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _StartMultiBloom 1000000
//! unset _ThresholdFarPow 1

layout(std140) uniform Values {
    float _Threshold;
    vec4 _Curve;  // where it begins, how wide the slope is, and how steep
    float _StartMultiBloom, _ThresholdFar, _ThresholdFarPow;  // metres from which another threshold takes over
    vec4 _BloomThreshold;  // of each colour, for the other bloom
};
uniform sampler2D _InputTexture, _CameraDepthTexture;

void main()
{
    vec3 color = min(texture(_InputTexture, uv).rgb, vec3(16));
#ifdef HAS_BloomThreshold
    result = vec4(max(color - _BloomThreshold.rgb, 0), 1);
#else
#ifdef HAS_ANTI_FLICKER  // a lone bright pixel, which comes and goes, is no brighter than those around it
    vec2 right = vec2(TargetSize.z, 0), up = vec2(0, TargetSize.w);
    color = min(color, max(max(texture(_InputTexture, uv + right).rgb, texture(_InputTexture, uv - right).rgb),
                           max(texture(_InputTexture, uv + up).rgb, texture(_InputTexture, uv - up).rgb)));
#endif
    float brightness = max(color.r, max(color.g, color.b));
    brightness *= brightness;  // as the thresholds are those of light
    float beyond = 0;
#ifdef HAS_CameraDepthTexture
    beyond = max(AheadAt(texture(_CameraDepthTexture, uv).r) / max(_StartMultiBloom, 0.001) - 1, 0);
#endif
    float above = brightness - mix(_Threshold, _ThresholdFar, min(pow(beyond, _ThresholdFarPow), 1));
    float slope = clamp(above + _Threshold - _Curve.x, 0, _Curve.y), bright = max(_Curve.z * slope * slope, above);
    result = vec4(color * bright / max(brightness, 0.0001), 1);
#endif
}
