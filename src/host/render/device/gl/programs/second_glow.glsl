// The scene with a glow over it that doesn't come from the ordinary bloom.
//! draws Hidden/SOGBloom : Composite
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _BloomTex black

layout(std140) uniform Values {
    float _BloomIntensity;
};
uniform sampler2D _InputTexture, _BloomTex;

void main()
{
    result = texture(_InputTexture, uv) + vec4(texture(_BloomTex, uv).rgb * _BloomIntensity, 0);
}
