// Empties a picture, before which the scene already stands.
#pragma draws Hidden/Velmara Shaders/Util/OffscreenRTBlit
#pragma unset _ZTest 8
#pragma unset _ZWrite 1

uniform sampler2D _CameraDepthTexture;

void main()
{
    gl_FragDepth = texture(_CameraDepthTexture, uv).r;
    result = vec4(0);
}
