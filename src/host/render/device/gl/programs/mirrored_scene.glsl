// The things that level water mirrors, as far as the picture itself shows them. Alpha is 0 where there are none.
//! draws ScreenSpacePlanarReflection : ResolveColor
//! fills _SSPRColorRT
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    float _HorizontalWaterPlaneHeightWS;
};
uniform sampler2D _CameraOpaqueColor, _CameraDepthTexture;

/// What the camera sees there, a metre ahead of it.
vec3 SightAt(vec2 uv)
{
    return Sight.xyz + SightRight.xyz * uv.x + SightUp.xyz * uv.y;
}

void main()
{
    const int Steps = 24;
    result = vec4(0);
    vec3 sight = SightAt(uv);
    float below = _HorizontalWaterPlaneHeightWS - CameraPlace.y, toWater = below / sight.y;  // metres, the latter ahead
    vec4 afar = ToClip * (ToView * vec4(sight.x, -sight.y, sight.z, 0));
    bool isWater = toWater > 0 && toWater < AheadAt(texture(_CameraDepthTexture, uv).r) * 1.1 && afar.w > 0.01;

    // What comes to the water from afar crosses the picture in a straight line. The first thing on it is what one sees.
    vec2 end = afar.xy / afar.w * 0.5 + 0.5;
    float last = toWater, sky = AheadAt(1) * 0.999;
    for (int i = 1; i <= Steps && isWater; ++i) {
        float part = float(i) / float(Steps);
        vec2 at = mix(uv, end, part), toEdge = min(at, 1 - at);
        if (min(toEdge.x, toEdge.y) <= 0) break;
        float ahead = min(toWater / max(1 - part, 0.0001), sky), seen = AheadAt(texture(_CameraDepthTexture, at).r);
        bool isAboveWater = SightAt(at).y * seen > below + 0.05 + seen * 0.005;
        if (isAboveWater && seen <= ahead && seen > last * 0.9) {
            result = vec4(texture(_CameraOpaqueColor, at).rgb, clamp(toEdge.y * 10, 0, 1));
            break;
        }
        last = ahead;
    }
}
