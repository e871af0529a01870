// Makes one colour of a picture transparent.
//! draws Velmara Shaders/Util/Generate Alpha By Color
//! when _GAMMA_TO_LINEAR
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _MainTex white

layout(std140) uniform Values {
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
