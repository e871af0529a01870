// Blurs what lies before and behind a range that is in focus, by as much as the slopes on both sides say.
//! draws Hidden/PostProcessing/CinematicDOF
//! when _CameraDepthTexture
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _SecondTex black

layout(std140) uniform Values {
    vec4 _BlurParams;  // slope and start of the near side, and of the far one, over depths from 0 to 1
    vec4 _BlurCoe;     // the widest blur of both sides, in pixels
    vec4 _Offsets;     // how far the near blur spreads, in pixels
};
uniform sampler2D _InputTexture, _SecondTex;
uniform sampler2D _CameraDepthTexture;

/// Below 0 before the focus, above it behind.
float BlurAt(vec2 at)
{
#ifdef HAS_CameraDepthTexture
    float depth = AheadAt(texture(_CameraDepthTexture, at).r) / AheadAt(1);
    vec2 sides = clamp(depth * _BlurParams.xz + _BlurParams.yw, vec2(-1, 0), vec2(0, 1));
    return sides.x + sides.y;
#else  // on weak devices: all is sharp
    return 0.0;
#endif
}

void main()
{
    vec4 color = texture(_InputTexture, uv);
#if PASS == 4  // the colour and how blurred it is
    result = vec4(color.rgb, BlurAt(uv));
#elif PASS == 5
    float blur = BlurAt(uv);
    result = vec4(mix(color.rgb, blur > 0 ? vec3(0, 0, 1) : vec3(1, 0, 0), abs(blur)), 1);
#elif PASS == 2 || PASS == 3  // the near blur, also on what lies beside it
    float near = 0;
    for (int i = -6; i <= 6; ++i) {
        vec4 other = texture(_InputTexture, uv + _Offsets.xy * float(i) / 6 * FullSize.zw);
        near = max(near, (PASS == 2 ? -other.a : other.r) * (1 - abs(float(i)) / 7));
    }
    result = vec4(near);
#elif PASS >= 7 && PASS <= 10  // a disc of neighbours: behind the focus without what is sharp
    float near = PASS == 8 || PASS == 10 ? texture(_SecondTex, uv).r : 0;
    float blur = near > abs(color.a) ? -near : color.a;
    float reach = abs(blur) * (blur < 0 ? _BlurCoe.x : _BlurCoe.y);
    vec4 sum = vec4(color.rgb, 1) * 0.05;
    for (int i = 0; i < 20; ++i) {
        float angle = float(i) * 2.39996, away = sqrt((float(i) + 0.5) / 20) * reach;
        vec4 other = texture(_InputTexture, uv + vec2(cos(angle), sin(angle)) * away * FullSize.zw);
        sum += vec4(other.rgb, 1) * max(0.05 + abs(other.a), near);
    }
    result = vec4(sum.rgb / sum.a, near);
#elif PASS == 11  // with the sharp picture
    vec4 blurred = texture(_SecondTex, uv);
    result = vec4(mix(color.rgb, blurred.rgb, clamp(max(abs(BlurAt(uv)), blurred.a) * 3, 0, 1)), color.a);
#else
    result = color;
#endif
}
