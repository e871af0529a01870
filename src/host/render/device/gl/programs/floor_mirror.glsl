// A polished floor: what stands on it shines through from below.
//! draws Velmara Shaders/SceneProp/HighQualityFloorMirror
//! when _MainTex
//! when _SSRFLOOR
//! unset _MainTex transparent
//! unset _GrabWater black
//! unset _TintColor 1 1 1 1
//! unset _ReflectionStrength 1
//! unset _ReflAmount 0.4
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _TintColor;
    float _ReflectionStrength, _ReflAmount;
};
uniform sampler2D _MainTex, _GrabWater, _CameraDepthTexture;

#ifdef VERTEX
out vec4 clip;
out float above;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    clip = gl_Position = WorldToClip * world;
    above = CameraPlace.y - world.y;
}
#else
in vec4 clip;
in float above;
out vec4 result;

void main()
{
    if (above < 0) discard;  // the camera that takes the picture looks up through the floor
    vec2 at = clip.xy / clip.w * 0.5 + 0.5;
#if defined(HAS_MainTex)
    vec4 seen = texture(_MainTex, vec2(at.x, 1 - at.y));
#elif defined(HAS_SSRFLOOR)
    vec4 seen = Mirrored(_GrabWater, _CameraDepthTexture, at, CameraPlace.y - above);
#else
    vec4 seen = vec4(0);
#endif
    result = Shown(vec4(seen.rgb * _TintColor.rgb * _ReflectionStrength, seen.a * _ReflAmount));
}
#endif
