// Makes one colour of a picture transparent.
#pragma draws Velmara Shaders/Util/Generate Alpha By Color
#pragma when _GAMMA_TO_LINEAR
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _MainTex white

values {
    vec4 _RefColor;
};
uniform sampler2D _MainTex;

void main()
{
    vec3 color = texture(_MainTex, uv).rgb;
    result = vec4(color, smoothstep(0.05, 0.25, distance(color, _RefColor.rgb)));
#ifdef HAS_GAMMA_TO_LINEAR
    result.rgb *= result.rgb;
#endif
}
