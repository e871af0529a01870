// Leaves and grass: cut out of their picture, seen from both sides, and moved by the wind.
#pragma draws Velmara Shaders/Tree/*
#pragma draws Mobile/Velmara Shaders/Tree/*
#pragma unset _Color 1 1 1 1
#pragma unset _MainTex white

values {
    vec4 _Color, _MainTex_ST;
    float _Cutoff;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;
out vec3 light;

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    float height = max(position.y, 0);
    vec2 sway = sin(Clock.x * vec2(1.7, 1.3) + world.xz * 0.5);
    world.xz += sway * 0.05 * min(height, 2);
    gl_Position = WorldToClip * world;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    light = mix(SideLight.rgb, SkyLight.rgb, 0.7) + SunColor.rgb * (0.35 + 0.45 * max(ToSun.y, 0));
    light *= 0.6 + 0.4 * clamp(height * 2, 0, 1);  // darker near the ground
}
#else
in vec2 uv;
in vec3 light;
out vec4 result;

void main()
{
    result = texture(_MainTex, uv) * _Color;
    if (result.a < _Cutoff) discard;
    result.rgb *= light;
}
#endif
