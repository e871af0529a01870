// The glow of a smaller level, with that of the next larger one.
//! draws Hidden/SOGBloom : Upsample
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _UpsampleTex black

uniform sampler2D _InputTexture, _UpsampleTex;

void main()
{
    result = (texture(_InputTexture, uv) + texture(_UpsampleTex, uv)) * 0.5;
}
