// Blurs what lies before and behind the focus, in a smaller picture. uber.glsl mixes it with the sharp one.
//! draws Hidden/PostProcessing/Depth Of Field
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _BlurStrength 6

layout(std140) uniform Values {
    float _Distance, _LensCoeff;  // of the focus, and how much around it is sharp, in metres
    float _MaxCoC, _RcpAspect;    // the widest blur, as a part of the height, and that / width
    float _BlurStrength;          // 6, or 1 for a narrow aperture
};
uniform sampler2D _InputTexture;
uniform sampler2D _CameraDepthTexture, _CoCTex;

float BlurAt(vec2 at)
{
    return abs(texture(_CoCTex, at).r * 2 - 1);
}

void main()
{
#if PASS == 0  // how blurred it is: 0 near, 0.5 sharp, 1 far
    float ahead = AheadAt(texture(_CameraDepthTexture, uv).r), away = ahead - _Distance;
    float blur = clamp((abs(away) - _LensCoeff * 0.5) / max(ahead, 0.1) * _BlurStrength / 6, 0, 1);
    result = vec4(0.5 + sign(away) * blur * 0.5);
#elif PASS >= 3 && PASS <= 6  // a disc of neighbours, without what is sharp
    float reach = BlurAt(uv) * _MaxCoC;
    vec4 sum = vec4(texture(_InputTexture, uv).rgb, 1) * 0.05;
    for (int i = 0; i < 16; ++i) {
        float angle = float(i) * 2.39996;
        vec2 at = uv + vec2(cos(angle) * _RcpAspect, sin(angle)) * (sqrt((float(i) + 0.5) / 16) * reach);
        sum += vec4(texture(_InputTexture, at).rgb, 1) * (0.05 + BlurAt(at));
    }
    result = vec4(sum.rgb / sum.a, 1);
#else
    vec2 step = 0.5 * FullSize.zw;
    result = 0.25 * (texture(_InputTexture, uv + step) + texture(_InputTexture, uv - step) +
                     texture(_InputTexture, uv + vec2(step.x, -step.y)) + texture(_InputTexture, uv + vec2(-step.x, step.y)));
#endif
}
