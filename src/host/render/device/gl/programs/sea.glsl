// The sea: what lies below it, bent by small waves, and the sky in it.
//! draws FastOcean/*
//! when _SSPR
//! when _SeaDisPlacementLerp
//! when _WaveHeightStepness
//! when _RAINMAP
//! when _WaveTex
//! unset _WaveTex black
//! unset _GrabWater black
//! unset _OceanWeatherReflectionScale 1
//! unset _SSPR_ColorRT transparent
//! unset _NewOceanGlobalParams 3.35 1 0.17 3
//! unset _WaveTime -1
//! unset _SeaBackColor 1 1 1 1
//! unset _ReflectionDataSet 1
//! unset _OceanGlobalParams 1 1 1 1

layout(std140) uniform Values {
    vec4 _OceanShallowColor, _OceanDeepColor, _ZenithColor, _HorizonColor;
    vec4 _NewOceanGlobalParams;  // of the weather: how narrow and how strong the sun shines through waves; foam, up to 1; their height
    vec4 _OceanSSSColor;         // of that light
    vec4 _SeaBackColor;          // of what it mirrors below it
    vec4 _ReflectionDataSet;     // x: 0 where it mirrors nothing above it
    vec4 _WaveHeightStepness, _WaveHeightStepness2;           // height and sharpness of four large waves,
    vec4 _WaveParam1, _WaveParam2, _WaveParam3, _WaveParam4;  // and where each goes, its length and its speed
    vec4 _OceanGlobalParams;  // of the weather: how deep it seems; how much it mirrors where one looks along it; w: glitter
    float _OceanWeatherReflectionScale, _SeaHeight;
    float _WaveTime;  // instead of the clock, where the weather sets how fast the small waves are
};
uniform sampler2D _GrabWater, _SSPR_ColorRT, _CameraDepthTexture;

#ifdef VERTEX
out vec3 place;
out vec4 clip;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
#ifdef HAS_SeaDisPlacementLerp  // a grid before the camera, cast onto the water
    vec3 way = normalize(world.xyz - CameraPlace.xyz);
    world.xyz = CameraPlace.xyz + way * min((_SeaHeight - CameraPlace.y) / min(way.y, -0.0001), 900);
#endif
    place = world.xyz;
    clip = gl_Position = WorldToClip * world;
}
#else
in vec3 place;
in vec4 clip;
out vec4 result;

/// How steep the water is there: waves of several lengths from several sides. Those too small to be seen are left out.
vec2 SlopeAt(vec2 at, float ahead)
{
    const vec2 ways[5] = vec2[5](vec2(0.11, 0.07), vec2(-0.13, 0.23), vec2(0.41, -0.19), vec2(0.31, 0.83), vec2(-1.3, 0.9));
    vec2 slope = vec2(0);
    float time = _WaveTime < 0 ? Clock.x : _WaveTime;
    for (int i = 0; i < 5; ++i) {
        float size = length(ways[i]), seen = clamp(40 / (ahead * size) - 0.3, 0, 1);
        if (seen <= 0) break;
        float bend = dot(slope, vec2(3, 2));  // no wave is straight
        slope += ways[i] / size * cos(dot(at, ways[i]) + time * sqrt(size * 4) + bend) * seen;
    }
    return slope;
}

/// The same of the large waves, of which a few are set one by one.
vec2 LargeSlopeAt(vec2 at, float ahead)
{
    vec2 slope = vec2(0);
#ifdef HAS_WaveHeightStepness
    vec4 waves[4] = vec4[4](_WaveParam1, _WaveParam2, _WaveParam3, _WaveParam4);
    vec2 looks[4] = vec2[4](_WaveHeightStepness.xy, _WaveHeightStepness.zw, _WaveHeightStepness2.xy, _WaveHeightStepness2.zw);
    for (int i = 0; i < 4; ++i) {
        float size = 6.2832 / max(waves[i].z, 0.1), seen = clamp(40 / (ahead * size) - 0.3, 0, 1);
        vec2 way = waves[i].xy / max(length(waves[i].xy), 0.001);
        float phase = dot(at, way) * size - Clock.x * waves[i].w * sqrt(size * 9.8);
        slope += way * cos(phase - looks[i].y * cos(phase)) * looks[i].x * size * seen;
    }
#endif
    return slope;
}

void main()
{
    vec3 toEye = CameraPlace.xyz - place;
    float away = length(toEye);
    toEye /= away;
    vec2 slope = SlopeAt(place.xz, away) * pow(_NewOceanGlobalParams.w / 3, 0.75) + WavesOfSwimmer(place);
    slope += LargeSlopeAt(place.xz, away) * 4;
#ifdef HAS_RAINMAP
    slope += WavesOfRain(place) * 4;
#endif
    vec3 up = normalize(vec3(-slope.x * 0.07, 1, -slope.y * 0.07));
    float grazing = clamp(0.04 + 0.96 * pow(1 - max(dot(up, toEye), 0), 5) * _OceanGlobalParams.y, 0, 1);

    vec2 at = clip.xy / clip.w * 0.5 + 0.5;
    vec2 bent = at + slope * 0.004;
    float through = AheadAt(texture(_CameraDepthTexture, bent).r) - clip.w;  // metres of water before what lies below it
    if (through < 0) bent = at;                                              // what stands before it isn't seen in it
    vec3 below = texture(_GrabWater, bent).rgb;
    float crest = clamp(dot(slope, vec2(0.2)) + 0.5, 0, 1);
    vec3 tint = mix(_OceanDeepColor.rgb * vec3(0.1, 0.35, 0.5), _OceanShallowColor.rgb * vec3(0.25, 0.6, 0.65), crest);
    float steep = length(slope) + _NewOceanGlobalParams.z * 2.5, foam = smoothstep(3.6, 5.5, steep) * _NewOceanGlobalParams.z;
    vec3 water = Lit(mix(tint, vec3(0.7, 0.85, 0.95), foam), SkyLight.rgb + SunColor.rgb * 0.5);

    float against = pow(max(dot(-toEye, ToSun.xyz), 0.0001), max(_NewOceanGlobalParams.x, 0.1)) * _NewOceanGlobalParams.y;
    water += _OceanSSSColor.rgb * min(SunColor.rgb, 1) * against * crest * 0.4;

    vec3 reflected = reflect(-toEye, up);
    vec3 sky = ToPicture(mix(_HorizonColor.rgb, _ZenithColor.rgb, clamp(reflected.y * 2.5, 0, 1)) * _OceanWeatherReflectionScale);
#ifdef HAS_SSPR
    vec4 straight = texture(_SSPR_ColorRT, at), mirrored = texture(_SSPR_ColorRT, at + slope * vec2(0.005, 0.02));
    if (mirrored.a < straight.a) mirrored = straight;  // the bent way ends beside the water
    sky = mix(sky, mirrored.rgb, mirrored.a);
#endif
    if (toEye.y < 0) sky *= _SeaBackColor.rgb;
    else grazing *= clamp(_ReflectionDataSet.x, 0, 1);
    float glitter = pow(max(dot(reflected, ToSun.xyz), 0), 250) * 1.5 * _OceanGlobalParams.w;
    vec4 fog = FogAt(place);
    result = vec4(InFog(mix(mix(water, below, 0.25 * exp(-0.5 * max(through, 0) * _OceanGlobalParams.x)), sky, grazing) + SunColor.rgb * glitter, fog), 1);
}
#endif
