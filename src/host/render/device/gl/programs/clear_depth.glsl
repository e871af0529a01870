// Opens a window in the scene's depth, so that what is drawn next stands before everything.
//! draws Hidden/Util/SceneUIClearDepth
//! unset _ZTest 8
//! unset _ZWrite 1
//! unset _ColorMask 0

#ifdef VERTEX
void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
}
#else
out vec4 result;

void main()
{
    gl_FragDepth = 1;
    result = vec4(0);
}
#endif
