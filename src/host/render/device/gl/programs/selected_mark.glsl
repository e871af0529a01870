// Marks the body of what is selected, so that its outline is drawn only beside it.
//! draws Velmara Shaders/SceneProp/SelectOutline : Mark
//! unset _Stencil 1
//! unset _StencilOp 2
//! unset _StencilWriteMask 7
//! unset _ColorMask 0
//! unset _ZTest 8
//! unset _ZWrite 0

#ifdef VERTEX
void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
}
#else
out vec4 result;

void main()
{
    result = vec4(0);
}
#endif
