// A layer of clouds below or around the camera, over the whole picture.
//! draws Velmara Shaders/CloudSea/RayMarchingClouds
//! when BOX_AREA
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 1
//! unset _DstBlend 10
//! unset _CloudSeaFacingLightColor 1 1 1 1
//! unset _CloudSeaBackingLightColor 1 1 1 1

layout(std140) uniform Values {
    mat4 _FrustumCornersWS, _CameraInvViewMatrix;  // ways to the corners of the picture
    vec4 _CameraWS, _SunDir, _Speed, _CloudColor;
    vec4 _CloudSeaFacingLightColor, _CloudSeaBackingLightColor;  // of the weather, for what is high up in it and for the rest
    vec4 _BoxPos, _BoxDir, _BoxHalfLengthWidthHeight;
    float _MinHeight, _MaxHeight, _FadeDist, _Scale, _Brightness, _AlphaOffset;
};
uniform sampler2D _ValueNoise, _CameraDepthTexture;

#ifdef VERTEX
out vec3 way;
out vec2 uv;

void main()
{
    int corner = int(uv0.z + 0.5);
    vec3 seen = vec3(_FrustumCornersWS[0][corner], _FrustumCornersWS[1][corner], _FrustumCornersWS[2][corner]);
    way = mat3(_CameraInvViewMatrix) * seen;
    uv = uv0.xy;
    gl_Position = vec4(position.xy * 2, 0, 1);
}
#else
in vec3 way;
in vec2 uv;
out vec4 result;

void main()
{
    float near = (_MinHeight - _CameraWS.y) / way.y, far = (_MaxHeight - _CameraWS.y) / way.y;
    float depth = texture(_CameraDepthTexture, uv).r;
    float entry = max(min(near, far), 0), exit = min(max(near, far), min(AheadAt(depth), entry + 200));

    const int Steps = 12;
    float step = (exit - entry) / float(Steps), open = 1;
    vec3 light = vec3(0);
    for (int i = 0; i < Steps && step > 0; ++i) {
        vec3 at = _CameraWS.xyz + way * (entry + (float(i) + 0.5) * step);
#ifdef HAS_BOX_AREA
        vec3 off = at - _BoxPos.xyz;
        vec2 ahead = length(_BoxDir.xz) > 0.001 ? normalize(_BoxDir.xz) : vec2(0, 1);
        off.xz = vec2(off.x * ahead.y - off.z * ahead.x, dot(off.xz, ahead));
        if (any(greaterThan(abs(off), _BoxHalfLengthWidthHeight.xzy))) continue;
#endif
        vec3 moved = (at + _Speed.xyz * Clock.x) / max(_Scale, 0.1);
        float noise = texture(_ValueNoise, moved.xz * 0.05).r * 0.6 + texture(_ValueNoise, moved.xz * 0.17 + moved.y * 0.03).r * 0.4;
        float height = (at.y - _MinHeight) / max(_MaxHeight - _MinHeight, 0.1);
        float cloud = clamp((noise - height * 0.7 - _AlphaOffset) * 3, 0, 1) * clamp((_MaxHeight - at.y) / max(_FadeDist, 0.1), 0, 1);
        float taken = 1 - exp(-cloud * step * 0.3);
        light += open * taken * (0.6 + 0.8 * height) * mix(_CloudSeaBackingLightColor.rgb, _CloudSeaFacingLightColor.rgb, clamp(height, 0, 1));
        open *= 1 - taken;
    }
    float whole = 1 - open;
    vec3 color = _CloudColor.rgb * vec3(1.1, 1.13, 1.22) * (light / max(whole, 0.001)) * _Brightness;  // the world's grading is warm
    vec4 fog = FogInSky(way * entry);
    result = vec4(mix(Lit(color, SkyLight.rgb + SunColor.rgb * max(_SunDir.y, 0)), fog.rgb, fog.a) * whole, whole);
}
#endif
