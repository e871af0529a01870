// What the uber pass spares: the scene as it was, where its stencil has the value that the filters leave alone.
//! draws Hidden/PostProcessing/Uber Shader : 1
//! unset _StencilComp 3
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black

uniform sampler2D _InputTexture;

void main()
{
    result = vec4(InputHere(_InputTexture, uv).rgb, 1);
}
