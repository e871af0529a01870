// The things that the sea mirrors.
//! draws ScreenSpacePlanarReflection : ResolveColor
//! fills _SSPRColorRT
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    float _HorizontalWaterPlaneHeightWS;
};
uniform sampler2D _CameraOpaqueColor, _CameraDepthTexture;

void main()
{
    result = Mirrored(_CameraOpaqueColor, _CameraDepthTexture, uv, _HorizontalWaterPlaneHeightWS);
}
