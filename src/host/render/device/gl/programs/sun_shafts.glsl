// The light of the sun between what stands before it: what is bright around it, smeared away from it.
//! draws Hidden/PostProcessing/SunShaftsComposite
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _ColorBuffer black

layout(std140) uniform Values {
    vec4 _SunPosition;  // in the picture; how far its light reaches there
    vec4 _SunThreshold, _SunColor, _BlurRadius4;
};
uniform sampler2D _InputTexture, _ColorBuffer;
uniform sampler2D _CameraDepthTexture;

void main()
{
    vec4 color = texture(_InputTexture, uv);
    vec2 toSun = _SunPosition.xy - uv;
#if PASS == 1
    vec3 sum = vec3(0);
    for (int i = 0; i < 6; ++i) sum += texture(_InputTexture, uv + toSun * _BlurRadius4.xy * float(i)).rgb;
    result = vec4(sum / 6, 1);
#elif PASS == 2
    float isSky = step(0.9999, texture(_CameraDepthTexture, uv).r);
    float near = clamp(1 - length(toSun * vec2(TargetSize.x / TargetSize.y, 1)) / max(_SunPosition.w, 0.01), 0, 1);
    result = vec4(max(color.rgb - _SunThreshold.rgb * 0.85, 0) * near * isSky, 1);
#elif PASS == 3
    result = vec4(color.rgb + texture(_ColorBuffer, uv).rgb * _SunColor.rgb, color.a);
#else
    result = color;
#endif
}
