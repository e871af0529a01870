// Drops of rain that run down the screen.
//! draws Effect/ScreenSpaceRain
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _RainAlpha 1

layout(std140) uniform Values {
    float _RainAlpha;
};

#ifdef VERTEX
out vec2 uv;

void main()
{
    gl_Position = vec4(position.xy, 0, 1);
    uv = position.xy * 0.5 + 0.5;
}
#else
in vec2 uv;
out vec4 result;

void main()
{
    vec2 at = uv * vec2(14 * TargetSize.x * TargetSize.w, 7);
    float column = fract(sin(floor(at.x) * 127.1) * 43758.5453);
    at.y += Clock.x * (0.2 + column) + column * 7;
    float chance = fract(sin(dot(floor(at), vec2(269.5, 183.3))) * 43758.5453);
    vec2 way = fract(at) - 0.5 - (chance - 0.5) * vec2(0.5, 0.2);
    float drop = smoothstep(0.25, 0.1, length(way * vec2(1.6, 1))) * step(0.6, chance);
    result = vec4(0.8, 0.88, 0.95, drop * 0.45 * _RainAlpha);
}
#endif
