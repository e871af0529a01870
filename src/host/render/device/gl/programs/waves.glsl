// The waves round a swimmer, in a square that follows him: first one step of their way, then a softer picture of them. The heights
// are as `WaveHeight` reads them.
//! draws Hidden/Velmara Shaders/Util/Wave Transmit
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _MaskTex white

layout(std140) uniform Values {
    vec4 _WaveMarkParams1;     // how far the square has moved since the last step, and since the one before that
    vec4 _WaveMarkParams2;     // a new wave: the square of its radius, its height, its place in the last square
    vec4 _WaveTransmitParams;  // how much counts the height there, that of a step ago, and that of each neighbour; a pixel's size
    float _WaveAtten;
};
uniform sampler2D _MainTex, _PrevWaveTex, _MaskTex;

void main()
{
    vec2 last = PASS == 0 ? uv + _WaveMarkParams1.xy : uv, right = vec2(PASS == 0 ? _WaveTransmitParams.w : TargetSize.z, 0);
    float here = WaveHeight(_MainTex, last), around = WaveHeight(_MainTex, last + right) + WaveHeight(_MainTex, last - right) +
                                                      WaveHeight(_MainTex, last + right.yx) + WaveHeight(_MainTex, last - right.yx);
    float height = here * 0.5 + around * 0.125;
#if PASS == 0
    height = here * _WaveTransmitParams.x + WaveHeight(_PrevWaveTex, uv + _WaveMarkParams1.zw) * _WaveTransmitParams.y +
             around * _WaveTransmitParams.z;
    vec2 away = last - _WaveMarkParams2.zw;
    if (dot(away, away) < _WaveMarkParams2.x) height += _WaveMarkParams2.y;
    height *= _WaveAtten;
#endif
    height *= texture(_MaskTex, uv).r;  // black at the edge
    float steps = min(abs(height), 1) * 255;
    vec2 bytes = vec2(floor(steps) / 255, fract(steps));
    result = height > 0 ? vec4(bytes, 0, 0) : vec4(0, 0, bytes);
}
