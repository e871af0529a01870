// The last picture as it is, or while it fades in over one from before.
#pragma draws Hidden/PostProcessing/*
#pragma draws Hidden/SOGBloom
#pragma draws Hidden/OIT/*
#pragma draws PostProcessing/*
#pragma fits _InputTexture
#pragma when _LensOverayTexture
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _InputTexture black

values {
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
