// The picture of a lens, from the sharp one and from what lens_focus.glsl says of it.
//! draws DepthOfFieldCombine : KMainNearFarFullRes
//! draws DepthOfFieldCombine : KMainNearFullRes
//! draws DepthOfFieldCombine : KMainFarFullRes
//! fills _OutputTexture
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _Params;  // the widest blur before and behind the focus, in pixels
};
uniform sampler2D _InputTexture, _InputCoCTexture;

float ReachAt(vec2 at)
{
    float blur = texture(_InputCoCTexture, at).r;
    return blur < 0 ? -blur * _Params.x : blur * _Params.y;
}

void main()
{
    float reach = ReachAt(uv);
    vec4 sum = vec4(texture(_InputTexture, uv).rgb, 1);
    for (int i = 0; i < 32 && reach > 0.5; ++i) {  // a disc of neighbours, without what is sharper
        float angle = float(i) * 2.39996, away = sqrt((float(i) + 0.5) / 32) * reach;
        vec2 at = uv + vec2(cos(angle), sin(angle)) * away * TargetSize.zw;
        sum += vec4(texture(_InputTexture, at).rgb, 1) * clamp(ReachAt(at) / reach, 0, 1);
    }
    result = vec4(sum.rgb / sum.a, 1);
}
