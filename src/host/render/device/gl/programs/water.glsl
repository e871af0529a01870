// Still water, such as a pond. Waves spread on it round a swimmer.
//! draws Scene/Water
//! when _SunShadowTex
//! when _StaticShadowTex
//! when _WaveTex
//! unset _WaveTex black
//! unset _Color 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color;
};

#ifdef VERTEX
out vec3 place, shadow;
out vec4 tint, fog;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    gl_Position = WorldToClip * world;
    place = world.xyz;
    shadow = InSunShadow(place);
    tint = color * _Color;
    fog = FogAt(place);
}
#else
in vec3 place, shadow;
in vec4 tint, fog;
out vec4 result;

void main()
{
    vec2 slope = WavesOfSwimmer(place) * 0.3;
    vec3 up = normalize(vec3(slope.x, 1, slope.y));
    vec3 sun = SunColor.rgb * SunlitAt(place, shadow), mirrored = reflect(normalize(place - CameraPlace.xyz), up);
    vec3 light = Ambient(up) + sun * max(dot(up, ToSun.xyz), 0) + LampLight(place, up);
    vec3 color = Lit(tint.rgb, light) + sun * pow(max(dot(mirrored, ToSun.xyz), 0), 100);
    result = vec4(mix(color, fog.rgb, fog.a), tint.a);
}
#endif
