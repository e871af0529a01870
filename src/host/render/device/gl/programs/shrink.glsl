// The last picture in another size, softened.
#pragma draws Hidden/PostProcessing/Bloom
#pragma draws Hidden/PostProcessing/DualBlur
#pragma draws Hidden/SOGBloom : Downsample
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _InputTexture black

uniform sampler2D _InputTexture;

void main()
{
    vec2 step = 0.5 * TargetSize.zw;
    result = 0.25 * (texture(_InputTexture, uv + step) + texture(_InputTexture, uv - step) +
                     texture(_InputTexture, uv + vec2(step.x, -step.y)) + texture(_InputTexture, uv + vec2(-step.x, step.y)));
}
