// One stamp of a brush in a painting (PaintView).
//! draws UI/PaintBrush
//! unset _BrushTex white
//! unset _Color 1 1 1 1
//! unset _SrcBlend 5
//! unset _DstBlend 10
//! unset _SrcBlendAlpha 1
//! unset _DstBlendAlpha 10
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _Color, _UV;  // the stamp's middle on the painting
    float _Size;       // pixels
};
uniform sampler2D _BrushTex;

void main()
{
    vec2 at = (uv - _UV.xy) * TargetSize.xy / _Size + 0.5;
    if (any(lessThan(at, vec2(0))) || any(greaterThan(at, vec2(1)))) discard;
    result = vec4(_Color.rgb, _Color.a * texture(_BrushTex, at).a);
}
