// The last picture in another size, softened.
//! draws Hidden/PostProcessing/Bloom
//! draws Hidden/SOGBloom : Downsample
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _HackBrightness 1
//! unset _BloomDownScale 2

layout(std140) uniform Values {
    float _HackBrightness, _BloomDownScale;  // the latter: how far it is softened
};
uniform sampler2D _InputTexture;

void main()
{
    result = Softened(_InputTexture, uv, _BloomDownScale);
#if PASS == 4  // the whole glow
    result.rgb *= _HackBrightness;
#endif
}
