// The last picture in another size, softened.
//! draws Hidden/PostProcessing/Bloom
//! draws Hidden/SOGBloom : Downsample
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _HackBrightness 1

layout(std140) uniform Values {
    float _HackBrightness;
};
uniform sampler2D _InputTexture;

void main()
{
    vec2 step = 0.5 * TargetSize.zw;
    result = 0.25 * (texture(_InputTexture, uv + step) + texture(_InputTexture, uv - step) +
                     texture(_InputTexture, uv + vec2(step.x, -step.y)) + texture(_InputTexture, uv + vec2(-step.x, step.y)));
#if PASS == 4  // the whole glow
    result.rgb *= _HackBrightness;
#endif
}
