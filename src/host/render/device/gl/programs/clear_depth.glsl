// Opens a window in the scene's depth, so that what is drawn next stands before everything.
//! draws Hidden/Util/SceneUIClearDepth
//! unset _ZTest 8
//! unset _ZWrite 1
//! unset _ColorMask 0

void main()
{
    gl_FragDepth = 1;
    result = vec4(0);
}
