// Still water, such as a pond. Waves spread on it round a swimmer and round drops of rain.
//! draws Scene/Water
//! when _SunShadowTex
//! when _StaticShadowTex
//! when _RAINMAP
//! when _WaveTex
//! when _MainTex
//! when _SSR
//! unset _WaveTex black
//! unset _GrabWater black
//! unset _Color 1 1 1 1
//! unset _WaterGlobalParams 1 1 1 1
//! unset _WeatherWaterColorScale 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color, _WeatherWaterColorScale;
    vec4 _WaterGlobalParams;  // of the weather; w: how much it mirrors
};
uniform sampler2D _MainTex, _GrabWater, _CameraDepthTexture;  // the first: the scene as a camera has seen it from below

#ifdef VERTEX
out vec3 place, shadow;
out vec4 tint, fog, clip;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    clip = gl_Position = WorldToClip * world;
    place = world.xyz;
    shadow = InSunShadow(place);
    tint = color * _Color * vec4(_WeatherWaterColorScale.rgb, 1);
    fog = FogAt(place);
}
#else
in vec3 place, shadow;
in vec4 tint, fog, clip;
out vec4 result;

void main()
{
    vec2 slope = WavesOfSwimmer(place) * 0.3;
#ifdef HAS_RAINMAP
    slope += WavesOfRain(place);
#endif
    vec3 up = normalize(vec3(slope.x, 1, slope.y));
    vec3 fromEye = normalize(place - CameraPlace.xyz), mirrored = reflect(fromEye, up), sun = SunColor.rgb * SunlitAt(place, shadow);
    vec3 light = Ambient(up) + sun * max(dot(up, ToSun.xyz), 0) + LampLight(place, up);
    vec3 color = Lit(tint.rgb, light) + sun * pow(max(dot(mirrored, ToSun.xyz), 0), 100);
    color *= 1 + 0.9 * dot(up, fromEye * vec3(1, 0, 1));  // far sides of waves mirror more of the sky
    float cover = tint.a;
#if defined(HAS_MainTex) || defined(HAS_SSR)
    vec2 at = clip.xy / clip.w * 0.5 + 0.5 + slope * 0.05;
#ifdef HAS_MainTex
    vec4 seen = texture(_MainTex, vec2(at.x, 1 - at.y));
#else
    vec4 seen = Mirrored(_GrabWater, _CameraDepthTexture, at, place.y);
#endif
    seen.a *= _WaterGlobalParams.w * (0.2 + 0.8 * pow(1 + min(fromEye.y, 0), 3));  // most where one looks along the water
    color = mix(color, seen.rgb, seen.a);
    cover = mix(cover, 1, seen.a);
#endif
    result = vec4(InFog(color, fog), cover);
}
#endif
