// Smooths edges over time: joins the picture with the last ones, as far as the neighbours allow.
//! draws Hidden/PostProcessing/TemporalAntialiasing
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _HistoryTex black
//! unset _CameraMotionVectorsTexture transparent

layout(std140) uniform Values {
    vec4 _FinalBlendParameters;  // how much of the last ones stays where nothing moves, and where it does
    mat4 _LastWorldToClip;
};
uniform sampler2D _InputTexture, _HistoryTex;
uniform sampler2D _CameraDepthTexture, _CameraMotionVectorsTexture;

layout(location = 1) out vec4 kept;  // for the next frame

void main()
{
    vec2 before = uv - MotionAt(_CameraMotionVectorsTexture, _CameraDepthTexture, _LastWorldToClip, uv), pixel = TargetSize.zw;
    vec4 now = texture(_InputTexture, uv), least = now, most = now;
    for (int i = 0; i < 4; ++i) {
        vec4 beside = texture(_InputTexture, uv + (i < 2 ? vec2(pixel.x, 0) : vec2(0, pixel.y)) * float(i % 2 * 2 - 1));
        least = min(least, beside), most = max(most, beside);
    }
    float moved = clamp(length((uv - before) * TargetSize.xy), 0, 1);
    float share = mix(_FinalBlendParameters.x, _FinalBlendParameters.y, moved);
    if (any(lessThan(before, vec2(0))) || any(greaterThan(before, vec2(1)))) share = 0;
    result = kept = mix(now, clamp(texture(_HistoryTex, before), least, most), share);
}
