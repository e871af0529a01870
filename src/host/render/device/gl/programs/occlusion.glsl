// How much light from all sides reaches corners and what stands on the ground, by the depth of the neighbours.
//! draws Hidden/PostProcessing/Ambient Occlusion
//! draws Hidden/PostProcessing/GTAO
//! draws Hidden/PostProcessing/HBAO
//! when _AO_TexelSize
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture white
//! unset _OcclusionTexture white
//! unset _HBAOTex white
//! unset _MaxDistance 90
//! unset _DistanceFalloff 60
//! unset _Downsample 1
//! unset _PowExponent 1.8

layout(std140) uniform Values {
    float _Intensity, _Radius;  // metres
    float _NegInvRadius2;       // of the horizon-based one, whose `_Radius` counts pixels
    float _MaxDistance, _DistanceFalloff;
    float _PowExponent;  // more makes dark corners darker; 1.8 is usual
    float _Downsample;   // 0.5 where a pixel of it covers two by two
    vec4 _BlurDeltaUV, _BaseColor;
};
uniform sampler2D _InputTexture, _OcclusionTexture, _HBAOTex;
uniform sampler2D _CameraDepthTexture;

float Open()
{
    const int Count = 10;
    vec3 here = WayAt(_CameraDepthTexture, uv);
    vec3 up = cross(dFdx(here), dFdy(here));
    up = faceforward(up, here, up) / max(length(up), 1e-12);  // none where pixels share a texel
    float ahead = AheadAt(texture(_CameraDepthTexture, uv).r);
    float radius = clamp(_NegInvRadius2 < 0 ? inversesqrt(-_NegInvRadius2) : _Radius, 0.1, 5);
    vec2 reach = radius / ahead / vec2(length(SightRight.xyz), length(SightUp.xyz));
    float hidden = 0;
    for (int i = 0; i < Count; ++i) {
        vec3 way = WayAt(_CameraDepthTexture, clamp(uv + OnDisc(i, Count) * reach, 0.002, 0.998)) - here;
        float distance = dot(way, way);
        hidden += max(dot(way, up) - 0.02 - 0.002 * ahead, 0) / (distance + 0.05) * step(distance, radius * radius * 2);
    }
    float far = clamp((ahead - _MaxDistance) / max(_DistanceFalloff, 0.001) + 1, 0, 1);
    return pow(clamp(1 - hidden * (1 - far) * _Intensity * 1.2 * radius / float(Count), 0, 1), _PowExponent / 1.8);
}

/// With four neighbours on a line, as far as they are equally far away.
vec4 Blurred(vec2 step)
{
    float here = AheadAt(texture(_CameraDepthTexture, uv).r);
    vec2 sum = vec2(0);
    for (int i = -2; i <= 2; ++i) {
        vec2 at = uv + float(i) * step;
        float weight = clamp(1 - abs(AheadAt(texture(_CameraDepthTexture, at).r) - here) * 16 / here, 0, 1);
        sum += vec2(texture(_InputTexture, at).r, 1) * weight;
    }
    return vec4(sum.x / sum.y);
}

void main()
{
#if PASS == 0
    result = vec4(Open());
#elif defined(HAS_AO_TexelSize)  // the passes of the horizon-based one
#if PASS == 1
    result = Blurred(normalize(_BlurDeltaUV.xy) * TargetSize.zw);
#elif PASS == 2  // takes the newest instead of mixing it with older ones
    result = texture(_HBAOTex, uv);
#else
    result = texture(_InputTexture, uv) * vec4(mix(_BaseColor.rgb, vec3(1), texture(_HBAOTex, uv).r), 1);
#endif
#elif PASS == 1
    result = Blurred(vec2(TargetSize.z / _Downsample, 0));
#elif PASS == 2
    result = Blurred(vec2(0, TargetSize.w / _Downsample));
#else
    result = texture(_InputTexture, uv) * vec4(texture(_OcclusionTexture, uv).rrr, 1);
#endif
}
