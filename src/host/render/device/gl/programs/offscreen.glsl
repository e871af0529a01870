// Lays what was drawn in a small picture of its own over the scene.
#pragma draws Hidden/Velmara Shaders/Util/OffscreenRTBlit : 0
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _SrcBlend 1
#pragma unset _DstBlend 10
#pragma unset _OffscreenTex transparent

uniform sampler2D _OffscreenTex;

void main()
{
    result = texture(_OffscreenTex, uv);
}
