// The stars of the night, which twinkle.
//! draws Sky/Starry
//! unset _SrcBlend 5
//! unset _DstBlend 1
//! unset _ZWrite 0
//! unset _Color 1 1 1 1
//! unset _TintColor 1 1 1 1
//! unset _Alpha 1
//! unset _Brightness 1

layout(std140) uniform Values {
    vec4 _Color, _TintColor;
    float _Alpha, _Brightness;
};

#ifdef VERTEX
out vec3 direction;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    direction = world.xyz - CameraPlace.xyz;
    gl_Position = (WorldToClip * world).xyww;
}
#else
in vec3 direction;
out vec4 result;

void main()
{
    const float Cells = 40;  // from the middle of the sky's ball to its edge; each may have a star
    vec3 to = normalize(direction), cell = floor(to * Cells);
    vec3 chance = fract(sin(vec3(dot(cell, vec3(127.1, 311.7, 74.7)), dot(cell, vec3(269.5, 183.3, 246.1)),
                                 dot(cell, vec3(113.5, 271.9, 124.6)))) * 43758.5453);
    float away = distance(to, normalize(cell + 0.3 + chance * 0.4)) * Cells;
    float size = 0.04 + 0.08 * chance.x * chance.x;
    float light = step(0.7, chance.y) * (1 - smoothstep(0, size, away)) * (0.8 + 0.2 * sin(Clock.x * 3 + chance.z * 40));
    vec4 color = _Color * _TintColor;
    result = vec4(color.rgb * _Brightness, light * color.a * _Alpha * clamp(to.y * 8, 0, 1) * (1 - FogInSky(to * 1000).a));
}
#endif
