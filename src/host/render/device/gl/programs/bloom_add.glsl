// Adds light to what is there, such as a smaller level of the glow to the next larger one.
#pragma draws Hidden/PostProcessing/Bloom : 3
#pragma draws Hidden/SOGBloom : Upsample
#pragma draws Hidden/PostProcessing/SSGI : 4
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _SrcBlend 1
#pragma unset _DstBlend 1
#pragma unset _InputTexture black

uniform sampler2D _InputTexture;

void main()
{
    result = texture(_InputTexture, uv);
}
