// Shows the reflected scene at its place on the screen. From far away it is the picture of its surroundings.
#pragma draws Velmara Shaders/SceneProp/SceneMirror
#pragma draws Velmara Shaders/SceneProp/HighQualityMirror
#pragma when _MainTex
#pragma when _MainCubeTex
#pragma when _Cube3DTex
#pragma unset _MainTex gray

values {
    vec4 _Offset;
    float _DistanceStart, _DistanceLerpRange, _DistanceCurrent;  // metres
};
uniform sampler2D _MainTex, _MainCubeTex, _Cube3DTex;

#ifdef VERTEX
out vec4 clip;
out vec3 reflected;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    clip = gl_Position = WorldToClip * world;
    reflected = reflect(world.xyz - CameraPlace.xyz, normalize(mat3(ModelToWorld()) * normal));
}
#else
in vec4 clip;
in vec3 reflected;
out vec4 result;

void main()
{
    // The camera behind the glass sees the scene the right way round.
    vec2 at = clip.xy / clip.w * vec2(-0.5, 0.5) + 0.5;
    vec4 seen = texture(_MainTex, at + _Offset.xy);
    result = vec4(seen.rgb, 1);
#if defined(HAS_Cube3DTex) && defined(HAS_MainTex)
    result.rgb = mix(Surroundings(_Cube3DTex, reflected, 0), seen.rgb, seen.a);  // where it sees nothing
    float far = clamp((_DistanceCurrent - _DistanceStart) / max(_DistanceLerpRange, 0.01) + 1, 0, 1);
    if (_DistanceLerpRange > 0) result.rgb = mix(result.rgb, Surroundings(_Cube3DTex, reflected, 0), far);
#elif defined(HAS_MainCubeTex)
    result.rgb = Surroundings(_MainCubeTex, reflected, 0);
#endif
}
#endif
