// Adds light to what is there, such as a smaller level of the glow to the next larger one.
//! draws Hidden/PostProcessing/Bloom : 3
//! draws Hidden/PostProcessing/SSGI : 4
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 1
//! unset _DstBlend 1
//! unset _InputTexture black

uniform sampler2D _InputTexture;

void main()
{
    result = texture(_InputTexture, uv);
}
