// Shows the reflected scene, which a camera behind the glass has seen. From far away it is the picture of its surroundings.
//! draws Velmara Shaders/SceneProp/SceneMirror
//! draws Velmara Shaders/SceneProp/HighQualityMirror
//! when _MainTex
//! when _MainCubeTex
//! when _Cube3DTex
//! unset _MainTex gray
//! unset _Cull 2

layout(std140) uniform Values {
    vec4 _Offset;  // w is 1 where that camera has a narrower view and was moved: x and y tell how far
    float _DistanceStart, _DistanceLerpRange, _DistanceCurrent;  // metres
};
uniform sampler2D _MainTex, _MainCubeTex, _Cube3DTex;

#ifdef VERTEX
out vec3 reflected, seenFromBehind;  // the latter along that camera's axes, in halves of its view
out vec4 fog;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    gl_Position = WorldToClip * world;
    vec3 facing = normalize(mat3(ModelToWorld()) * normal);
    fog = FogAt(world.xyz);
    reflected = reflect(world.xyz - CameraPlace.xyz, facing);

    vec3 beside = (cross(normalize(SightRight.xyz), vec3(0, 1, 0)) + vec3(0, 1, 0)) * 1e-4;  // as in MirrorRender: never plumb
    vec3 ahead = reflect(Sight.xyz + (SightRight.xyz + SightUp.xyz) * 0.5 + beside, facing);
    vec3 level = normalize(cross(vec3(0, 1, 0), ahead));
    vec2 tilt = normalize(vec2(normalize(SightUp.xyz).y + 1e-5, normalize(SightRight.xyz).y));  // cosine and sine of his roll
    vec3 right = tilt.x * level - tilt.y * cross(ahead, level), up = cross(ahead, right);
    vec3 eye = CameraPlace.xyz - 2 * dot(CameraPlace.xyz - ModelToWorld()[3].xyz, facing) * facing;
    float high = length(SightUp.xyz) * 0.5, wide = length(SightRight.xyz) / length(SightUp.xyz);
    if (_Offset.w > 0) {
        eye += right * _Offset.x * (-1.58 / 0.42) + up * _Offset.y * (-0.75 * 0.37 / 0.225);
        high = tan(atan(high) * 0.75);
    }
    vec3 way = world.xyz - eye;
    seenFromBehind = vec3(dot(way, right) / (high * wide), dot(way, up) / high, dot(way, ahead));
}
#else
in vec3 reflected, seenFromBehind;
in vec4 fog;
out vec4 result;

void main()
{
    vec4 seen = texture(_MainTex, seenFromBehind.xy / seenFromBehind.z * 0.5 + 0.5);
    result = vec4(seen.rgb, 1);
#if defined(HAS_Cube3DTex) && defined(HAS_MainTex)
    result.rgb = mix(Surroundings(_Cube3DTex, reflected, 0), seen.rgb, seen.a);  // where it sees nothing
    float far = clamp((_DistanceCurrent - _DistanceStart) / max(_DistanceLerpRange, 0.01) + 1, 0, 1);
    if (_DistanceLerpRange > 0) result.rgb = mix(result.rgb, Surroundings(_Cube3DTex, reflected, 0), far);
#elif defined(HAS_MainCubeTex) && !defined(HAS_MainTex)
    result.rgb = Surroundings(_MainCubeTex, reflected, 0) * min(SkyLight.rgb + SunColor.rgb, 1);  // it was taken by day
#endif
    result.rgb = mix(result.rgb, fog.rgb, fog.a);
}
#endif
