// The light that surfaces throw on those beside them. bloom_add.glsl adds it to the scene.
//! draws Hidden/PostProcessing/SSGI
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _GIResultForTaaRT black

layout(std140) uniform Values {
    float _Intensity;
};
uniform sampler2D _InputTexture, _GIResultForTaaRT;
uniform sampler2D _CameraDepthTexture;

vec3 Gathered()
{
    const int Count = 12;
    const float Reach = 1.5;  // metres
    vec3 here = WayAt(_CameraDepthTexture, uv);
    vec3 up = cross(dFdx(here), dFdy(here));
    up = faceforward(up, here, up) / max(length(up), 1e-12);  // none where pixels share a texel
    vec2 reach = Reach / AheadAt(texture(_CameraDepthTexture, uv).r) / vec2(length(SightRight.xyz), length(SightUp.xyz));
    vec3 sum = vec3(0);
    for (int i = 0; i < Count; ++i) {
        vec2 at = clamp(uv + OnDisc(i, Count) * reach, 0.002, 0.998);
        vec3 way = WayAt(_CameraDepthTexture, at) - here;
        float distance = length(way);
        sum += texture(_InputTexture, at).rgb * max(dot(way, up) / max(distance, 0.01), 0) * step(distance, Reach * 2);
    }
    return sum / float(Count) * _Intensity;
}

void main()
{
#if PASS == 1
    result = vec4(Gathered(), 1);
#elif PASS == 2 || PASS == 3
    vec2 step = (PASS == 2 ? vec2(TargetSize.z, 0) : vec2(0, TargetSize.w)) * 1.5;
    result = (texture(_InputTexture, uv) * 2 + texture(_InputTexture, uv + step) + texture(_InputTexture, uv - step)) * 0.25;
#elif PASS == 5
    result = mix(texture(_GIResultForTaaRT, uv), texture(_InputTexture, uv), 0.2);
#else
    result = texture(_InputTexture, uv);
#endif
}
