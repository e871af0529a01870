// Light that wanders below the skin: it softens the skin, its red the most. Eyes, hair and clothes stay sharp.
//! draws Velmara Shaders/Character/SeparableSubsurfaceScatter
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 2
//! unset _DstBlend 3
//! unset _SrcBlendAlpha 0
//! unset _DstBlendAlpha 1
//! unset _SSS_Mask black

layout(std140) uniform Values {
    vec4 _Kernel[21];  // the share of each colour that comes from there, and how far away that is
    float _SSSScale;   // millimetres
};
uniform sampler2D _GrabWater, _SSS_Mask, _CameraDepthTexture;

/// What the scene's colours are multiplied by. So they stay sharp where the picture of them is smaller than the scene.
void main()
{
    float skin = texture(_SSS_Mask, uv).r;
    if (skin == 0) discard;
    vec3 here = max(texture(_GrabWater, uv).rgb, 0.01), soft = here * _Kernel[0].rgb;
    float ahead = AheadAt(texture(_CameraDepthTexture, uv).r);
    vec2 reach = _SSSScale * 0.001 / ahead / vec2(length(SightRight.xyz), length(SightUp.xyz));
    for (int i = 1; i < 21; ++i) {
        vec2 way = vec2(cos(float(i) * 2.39996), sin(float(i) * 2.39996)) * _Kernel[i].w;
        vec2 at = clamp(uv + way * reach, 0.002, 0.998);
        soft += mix(here, texture(_GrabWater, at).rgb, texture(_SSS_Mask, at).r) * _Kernel[i].rgb;
    }
    result = vec4(mix(vec3(1), soft / here, skin) * 0.5, 1);  // what is drawn counts twice
}
