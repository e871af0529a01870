// The glow of a smaller level, with that of the next larger one.
//! draws Hidden/SOGBloom : Upsample
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _UpsampleTex black

layout(std140) uniform Values {
    float _BloomUpScaleLower, _BloomUpScaleUpper;  // how far each is softened
};
uniform sampler2D _InputTexture, _UpsampleTex;

void main()
{
    result = (Softened(_InputTexture, uv, _BloomUpScaleLower) + Softened(_UpsampleTex, uv, _BloomUpScaleUpper)) * 0.5;
}
