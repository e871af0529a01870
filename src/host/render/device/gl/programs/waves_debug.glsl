// The heights that waves.glsl draws, and those before, for testers.
//! draws Hidden/Velmara Shaders/Util/Swim Wave Debugger
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _WaveTex black
//! unset _LastWaveTex black

uniform sampler2D _LastWaveTex;

void main()
{
#if PASS == 0
    float height = WaveHeight(_WaveTex, uv);
#else
    float height = WaveHeight(_LastWaveTex, uv);
#endif
    result = vec4(vec3(height * 0.5 + 0.5), 1);
}
