// The last picture in another size, softened.
//! draws Hidden/PostProcessing/Bloom
//! draws Hidden/SOGBloom : Downsample
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _HackBrightness 1
//! unset _BloomDownScale 2
//! unset _SampleScale 1
//! unset _HackRadius 1

layout(std140) uniform Values {
    float _HackBrightness, _BloomDownScale;  // the latter: how far it is softened
    float _SampleScale, _HackRadius;         // how much wider the outer glow is
};
uniform sampler2D _InputTexture;

void main()
{
#if PASS == 2  // the outer glow: wider with more samples, as small lights would become a lattice
    float radius = _SampleScale * _HackRadius;
    int side = 2 * clamp(int(ceil(radius)), 1, 8);
    result = vec4(0);
    for (int i = 0; i < side * side; ++i) {
        vec2 place = (vec2(i % side, i / side) + 0.5) / float(side) - 0.5;
        result += texture(_InputTexture, uv + place * 2 * radius * FullSize.zw) / float(side * side);
    }
#else
    result = Softened(_InputTexture, uv, _BloomDownScale);
#endif
#if PASS == 4  // the whole glow
    result.rgb *= _HackBrightness;
#endif
}
