// The last picture as it is, or while it fades in over one from before.
//! draws Hidden/PostProcessing/*
//! draws Hidden/SOGBloom
//! draws Hidden/OIT/*
//! draws PostProcessing/*
//! fits _InputTexture
//! when _LensOverayTexture
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black

layout(std140) uniform Values {
    float _LensOverayMixPrecent;
};
uniform sampler2D _InputTexture, _LensOverayTexture;

void main()
{
    result = InputHere(_InputTexture, uv);
#ifdef HAS_LensOverayTexture
    result = mix(result, texture(_LensOverayTexture, uv), _LensOverayMixPrecent);
#endif
}
