// Solid things in the light of the sun and the sky: scenery, people and what they wear.
//! draws Standard
//! draws Velmara Shaders/SceneProp/*
//! draws Mobile/Velmara Shaders/SceneProp/*
//! draws Low/Velmara Shaders/SceneProp/*
//! draws Velmara Shaders/Character/*
//! draws SimpleGPUSkinning/Character/*
//! fits _BumpMap _Cutoff _LODFade _DyeColor0 _DissolveParam _Glossiness
//! when _MainTex
//! when _SunShadowTex
//! when _BumpMap
//! when _DyeDecalMask
//! when _BURNEFFECT_ON
//! when _ALPHATEST_ON
//! when _GPU_SKIN
//! when _Metallic
//! when _SpecularParam
//! when _RotationCubemapON
//! when _NearFade
//! unset _Color 1 1 1 1
//! unset _MainColor 1 1 1 1
//! unset _Alpha 1
//! unset _RotationCubemapParams 1 1 0 0
//! unset _RotationCubemapParams1 1 1 1 1
//! unset _MainTex white

layout(std140) uniform Values {
    vec4 _Color, _MainColor, _MainTex_ST;
    vec4 _DyeColor0, _DyeColor1, _DyeColor2, _DyeColor3;
    vec4 _HighlightColor;
    vec4 _DissolveParam;  // how much of it is gone, from 0 to 1
    vec4 _CubemapColor, _RotationCubemapParams, _RotationCubemapParams1;  // strength and speed of a light that wanders; once more
    float _Alpha, _Cutoff, _Metallic;
    float _NearFade;  // metres: what is nearer to the camera is gone, and at twice as many all is there
};
uniform sampler2D _MainTex, _BumpMap, _DyeDecalMask, _BurnDissolveTex;
uniform sampler2D _EnvCubemapTexPBR, _RotationCubemap;
uniform sampler2DShadow _SunShadowTex;

/// What a colour is multiplied by where the sun doesn't reach it, and where it does.
void LightOn(vec3 up, out vec3 inShade, out vec3 inSun)
{
    vec3 around = Ambient(up);
#ifdef HAS_SpecularParam  // only characters have it
    around *= 1 + _CharacterAmbient.rgb;
#endif
    inShade = Lit(vec3(1), around);
    inSun = Lit(vec3(1), around + SunColor.rgb * max(dot(up, ToSun.xyz), 0));
}

#ifdef VERTEX
out vec3 shadow, facing, fromEye;
out vec3 inShade, inSun;  // enough for what has no bumps
out vec2 uv;
out vec4 tint;
out vec4 fog;
#ifdef HAS_BumpMap
out vec4 along;
#endif

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    gl_Position = WorldToClip * world;
    facing = mat3(toWorld) * normal;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
#ifdef HAS_GPU_SKIN
    tint = _Color * _MainColor;  // the colours of a crowd's mesh are the weights of its bones
#else
    tint = color * _Color * _MainColor;
#endif
    vec3 up = normalize(facing);
    LightOn(up, inShade, inSun);
    shadow = (_SunShadowMatrix * vec4(world.xyz + up * 0.12, 1)).xyz;
    fog = FogAt(world.xyz);
    fromEye = world.xyz - CameraPlace.xyz;
#ifdef HAS_BumpMap
    along = vec4(mat3(toWorld) * tangent.xyz, tangent.w);
#endif
}
#else
in vec3 shadow, facing, fromEye;
#ifndef HAS_BumpMap
in vec3 inShade, inSun;
#endif
in vec2 uv;
in vec4 tint;
in vec4 fog;
#ifdef HAS_BumpMap
in vec4 along;
#endif
out vec4 result;

void main()
{
    ThinOut();
#ifdef HAS_NearFade
    if (Grid() >= length(fromEye) / _NearFade - 1) discard;
#endif
    vec4 base = tint;
#ifdef HAS_MainTex
    base *= texture(_MainTex, uv);
#endif
#ifdef HAS_ALPHATEST_ON
    if (base.a < _Cutoff) discard;
#endif
#ifdef HAS_DyeDecalMask
    vec4 dyed = texture(_DyeDecalMask, uv);
    base.rgb *= mix(vec3(1), _DyeColor0.rgb, dyed.r) * mix(vec3(1), _DyeColor1.rgb, dyed.g) * mix(vec3(1), _DyeColor2.rgb, dyed.b);
#endif
#ifdef HAS_BURNEFFECT_ON
    if (texture(_BurnDissolveTex, uv).r < _DissolveParam.x) discard;
#endif
    vec3 up = normalize(facing);
#ifdef HAS_BumpMap
    vec3 bump = texture(_BumpMap, uv).xyz * 2 - 1;
    vec3 right = along.xyz - up * dot(up, along.xyz);
    if (dot(right, right) > 0.0001) up = normalize(mat3(normalize(right), cross(up, normalize(right)) * along.w, up) * bump);
    vec3 inShade, inSun;
    LightOn(up, inShade, inSun);
#endif
    vec3 light = inSun;
#ifdef HAS_SunShadowTex
    light = mix(inShade, inSun, Sunlit(_SunShadowTex, shadow));
#endif
    vec3 color = base.rgb * light + _HighlightColor.rgb * _HighlightColor.a;
#ifdef HAS_Metallic
    color = mix(color, Surroundings(_EnvCubemapTexPBR, reflect(fromEye, up), 0) * base.rgb, _Metallic * 0.7);
#endif
#ifdef HAS_RotationCubemapON
    vec3 wandering = Surroundings(_RotationCubemap, reflect(fromEye, up), Clock.x * _RotationCubemapParams.y * 0.1);
    color += wandering * _CubemapColor.rgb * _RotationCubemapParams.x * _RotationCubemapParams1.x * 0.3;
#endif
    result = Shown(vec4(mix(color, fog.rgb, fog.a), base.a * _Alpha));
}
#endif
