// Darkens what is there where little light comes from all sides.
#pragma draws Hidden/PostProcessing/GTAO : CombineDownsampled
#pragma draws Hidden/PostProcessing/GTAO : Composite
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _SrcBlend 2
#pragma unset _DstBlend 0
#pragma unset _InputTexture white

uniform sampler2D _InputTexture;

void main()
{
    result = vec4(texture(_InputTexture, uv).r);
}
