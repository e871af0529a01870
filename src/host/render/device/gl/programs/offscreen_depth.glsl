// Empties a picture, before which the scene already stands.
#pragma draws Hidden/Velmara Shaders/Util/OffscreenRTBlit
#pragma unset _ZTest 8
#pragma unset _ZWrite 1

uniform sampler2D _CameraDepthTexture;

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
    gl_FragDepth = texture(_CameraDepthTexture, uv).r;
    result = vec4(0);
}
#endif
