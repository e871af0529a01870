// The sea: what lies below it, bent by small waves, and the sky in it.
#pragma draws FastOcean/*
#pragma unset _GrabWater black

values {
    vec4 _OceanShallowColor, _OceanDeepColor, _ZenithColor, _HorizonColor;
};
uniform sampler2D _GrabWater;

#ifdef VERTEX
out vec3 place;
out vec4 clip;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    place = world.xyz;
    clip = gl_Position = WorldToClip * world;
}
#else
in vec3 place;
in vec4 clip;
out vec4 result;

void main()
{
    vec2 wave = sin(place.xz * 0.9 + Clock.x * vec2(1.1, 0.8)) + 0.5 * sin(place.zx * 2.3 - Clock.x * vec2(1.7, 1.3));
    vec3 up = normalize(vec3(wave.x * 0.08, 1, wave.y * 0.08));
    vec3 toEye = normalize(CameraPlace.xyz - place);
    float grazing = pow(1 - max(dot(up, toEye), 0), 4);
    vec2 at = clip.xy / clip.w * 0.5 + 0.5;
    vec3 below = texture(_GrabWater, at + wave * 0.004).rgb;
    vec3 water = Lit(mix(_OceanShallowColor.rgb, _OceanDeepColor.rgb, 0.5) * vec3(0.2, 0.5, 0.6), SkyLight.rgb + SunColor.rgb * 0.5);
    vec3 sky = ToPicture(mix(_HorizonColor.rgb, _ZenithColor.rgb, 0.5));
    float glitter = pow(max(dot(reflect(-toEye, up), ToSun.xyz), 0), 200);
    vec4 fog = FogAt(place);
    result = vec4(mix(mix(mix(below, water, 0.7), sky, grazing) + SunColor.rgb * glitter, fog.rgb, fog.a), 1);
}
#endif
