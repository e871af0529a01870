// The last picture as it is.
#pragma draws Hidden/PostProcessing/*
#pragma draws Hidden/SOGBloom
#pragma draws Hidden/OIT/*
#pragma draws PostProcessing/*
#pragma fits _InputTexture
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _InputTexture black

uniform sampler2D _InputTexture;

#ifdef VERTEX
out vec2 uv;

void main()
{
    uv = OverArea();
}
#else
in vec2 uv;
out vec4 result;

void main()
{
    result = InputHere(_InputTexture, uv);
}
#endif
