// Empties a picture, before which the scene already stands.
//! draws Hidden/Velmara Shaders/Util/OffscreenRTBlit
//! unset _ZTest 8
//! unset _ZWrite 1

uniform sampler2D _CameraDepthTexture;

void main()
{
    gl_FragDepth = texture(_CameraDepthTexture, uv).r;
    result = vec4(0);
}
