// Lays what was drawn in a small picture of its own over the scene.
//! draws Hidden/Velmara Shaders/Util/OffscreenRTBlit : 0
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 1
//! unset _DstBlend 10
//! unset _OffscreenTex transparent

uniform sampler2D _OffscreenTex;

void main()
{
    result = texture(_OffscreenTex, uv);
}
