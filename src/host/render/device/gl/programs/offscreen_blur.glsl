// A soft picture of what is laid over the scene, first across and then up. Its colours are weighed by their cover already.
//! draws Hidden/Velmara Shaders/Util/Offscreen Blur
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _SrcBlend 1
//! unset _DstBlend 0

uniform sampler2D _MainTex;

void main()
{
    vec2 step = PASS == 0 ? vec2(TargetSize.z, 0) : vec2(0, TargetSize.w);
    result = texture(_MainTex, uv) * 0.4 + (texture(_MainTex, uv + step) + texture(_MainTex, uv - step)) * 0.24 +
             (texture(_MainTex, uv + 2 * step) + texture(_MainTex, uv - 2 * step)) * 0.06;
}
