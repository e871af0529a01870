// Smears what has moved since the last frame.
//! draws Hidden/PostProcessing/MotionBlur
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _CameraMotionVectorsTexture transparent

layout(std140) uniform Values {
    float _VelocityScale, _MaxBlurRadius;  // how long the shutter is open, in frames; in pixels
    float _LoopCount;
    mat4 _LastWorldToClip;
};
uniform sampler2D _InputTexture, _VelocityTex;
uniform sampler2D _CameraDepthTexture, _CameraMotionVectorsTexture;

void main()
{
#if PASS == 0  // from -1 to 1 of the largest blur
    vec2 motion = MotionAt(_CameraMotionVectorsTexture, _CameraDepthTexture, _LastWorldToClip, uv);
    vec2 moved = motion * FullSize.xy * (_VelocityScale / _MaxBlurRadius);
    result = vec4(moved / max(length(moved), 1) * 0.5 + 0.5, 0, 1);
#elif PASS == 5
    vec2 way = (texture(_VelocityTex, uv).xy * 2 - 1) * _MaxBlurRadius * FullSize.zw;
    int count = clamp(int(_LoopCount), 1, 8);
    vec4 sum = texture(_InputTexture, uv);
    for (int i = 1; i <= count; ++i) {
        float part = float(i) / float(count) * 0.5;
        sum += texture(_InputTexture, uv + way * part) + texture(_InputTexture, uv - way * part);
    }
    result = sum / float(2 * count + 1);
#else
    result = texture(_InputTexture, uv);
#endif
}
