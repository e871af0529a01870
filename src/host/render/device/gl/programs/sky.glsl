// The sky behind everything, from the horizon to the zenith, with the light around the sun.
//! draws Sky/Dome
//! when _NightSkyColBase
//! when _MOON_SCATTERING_ON
//! unset _SrcBlend 5
//! unset _DstBlend 10
//! unset _ZWrite 0
//! unset _Alpha 1
//! unset _HorizonFalloff 4
//! unset _ScatterIntensity 1
//! unset _MaxLuminance 200
//! unset _MieScattering 0 0 0 1

layout(std140) uniform Values {
    vec4 _ZenithColor, _HorizonColor;
    vec4 _NightSkyColBase, _NightSkyColDelta;  // the older sky has these instead, as colours of pictures; alpha: how much of the latter,
                                               // and how much more of it everywhere
    vec4 _RayleighScattering, _MieScattering;  // and light from the air, by small and by large grains; alpha: how much, and of all light
    vec4 _MoonRayleighScattering, _MoonMieScattering, _MiePhaseParams;  // the latter: of the sun, then of the moon
    vec4 _MieScatterColor, _MoonMieScatterColor;
    vec4 _SkyboxSunDir, _SkyboxMoonDir;  // at sunset and sunrise: away from them, and how much of each is left
    float _HorizonFalloff, _MieScatterFactor, _MoonMieScatterFactor, _ScatterIntensity, _MaxLuminance, _Alpha, _SkyLinePos;
};

#ifdef VERTEX
out vec3 direction;

void main()
{
    direction = mat3(ToWorld[0]) * position;
    gl_Position = (ToClip * vec4(mat3(ToView) * direction, 1)).xyww;  // as far as can be, wherever the camera is
    if (ToClip[3][3] == 1) direction = -vec3(ToView[0].z, ToView[1].z, ToView[2].z);  // without perspective all look one way
}
#else
in vec3 direction;
out vec4 result;

/// The light around the sun or the moon, by the cosine of the angle to it. Twice the extent, twice as wide.
vec3 Glow(float near, vec3 color, float extent, vec3 bySmall, vec3 byLarge, vec2 phase)
{
    vec3 fromAir = bySmall * (1 + near * near) + byLarge / max(phase.x - phase.y * near, 0.001);
    float narrow = 8 / max(extent * extent, 0.0001);
    return color * _ScatterIntensity * pow(max(near, 0), narrow) + SunColor.rgb * fromAir * _RayleighScattering.a;
}

void main()
{
    vec3 to = normalize(direction);
    float low = pow(1 - clamp(to.y - _SkyLinePos, 0, 1), max(_HorizonFalloff, 0.1));
#ifdef HAS_NightSkyColBase
    vec3 zenith = pow(_NightSkyColBase.rgb, vec3(2.2)), horizon = mix(zenith, pow(_NightSkyColDelta.rgb, vec3(2.2)), _NightSkyColBase.a);
    low = clamp(low + _NightSkyColDelta.a - 0.4, 0, 1);
#else
    vec3 zenith = _ZenithColor.rgb, horizon = _HorizonColor.rgb;
#endif
    vec3 light = mix(zenith, horizon * 0.8, low);
#ifdef HAS_MOON_SCATTERING_ON  // the light itself turns from one to the other
    light += Glow(-dot(to, _SkyboxSunDir.xyz), _MieScatterColor.rgb, _MieScatterFactor, _RayleighScattering.rgb, _MieScattering.rgb,
                  _MiePhaseParams.xy) * _SkyboxSunDir.w +
             Glow(-dot(to, _SkyboxMoonDir.xyz), _MoonMieScatterColor.rgb, _MoonMieScatterFactor, _MoonRayleighScattering.rgb,
                  _MoonMieScattering.rgb, _MiePhaseParams.zw) * _SkyboxMoonDir.w;
#else
    light += Glow(dot(to, ToSun.xyz), _MieScatterColor.rgb, _MieScatterFactor, _RayleighScattering.rgb, _MieScattering.rgb,
                  _MiePhaseParams.xy);
#endif
    light = min(light * _MieScattering.a, _MaxLuminance);
    vec4 fog = FogInSky(to * 1000);
    result = vec4(InFog(ToPicture(light), fog), _Alpha);
}
#endif
