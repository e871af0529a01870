// Darkens what is there where little light comes from all sides.
//! draws Hidden/PostProcessing/GTAO : CombineDownsampled
//! draws Hidden/PostProcessing/GTAO : Composite
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 2
//! unset _DstBlend 0
//! unset _InputTexture white

uniform sampler2D _InputTexture;

void main()
{
    result = vec4(texture(_InputTexture, uv).r);
}
