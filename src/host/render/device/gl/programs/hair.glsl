// Hair and fur: soft edges, and a shine along the strands.
//! draws Velmara Shaders/Character/Hair/*
//! draws Velmara Shaders/Character/Fur*
//! draws Velmara Shaders/Character/Eyelash
//! draws Velmara Shaders/Character/Beard
//! fits _DyeColor0 _CustomCutoff _HatLine
//! when _FASHION_ON
//! when _DyeHSV
//! when _HAT_ON
//! when _HAIR_EFFECT
//! when _UNIVERSAL_FX_ON
//! when _RIMEFFECT_ON
//! when _BURNEFFECT_ON
//! when _RotationCubemapON
//! when _FACIAL_MERGE_ON
//! when _MainTex2
//! unset _RotationCubemapParams 1 1 0 0
//! unset _RotationCubemapParams1 1 1 1 1
//! unset _MainColor 1 1 1 1
//! unset _DyeColor0 1 1 1 1
//! unset _BurnParam 1
//! unset _LengthAndPermParams 1
//! unset _CharacterHairBaseColor 1 1 1 1
//! unset _VlmScale 1
//! unset _MainTex white

layout(std140) uniform Values {
    vec4 _MainColor, _DyeColor0, _MainTex_ST, _HighlightColor, _UFX_Color, _UFX_Tex_ST, _UFX_Mask_ST;
    vec4 _DyeColor1, _DyeColor2;                    // of the tips, w: how far up it reaches; x: how far all hues are turned
    vec4 _DyeMaskColor, _DyeMaskRange;              // of strands, and from where to where these are
    vec4 _LengthAndPermParams;                      // of a perm: how far up it reaches; how many waves, and how they slant
    vec4 _CharacterHairBaseColor;                   // of all hair, by the light that scripts choose
    vec4 _SpecularColor;                            // of the shine, besides the sun's own
    vec4 _DyeHSV;                                   // of a beard
    vec4 _HatLine;                                  // the way up through a hat, and how high up it begins
    vec4 _HairEffectColor, _HairEffectColor1, _HairEffectParams, _HairEffectParams1;  // two speeds, two weights; the place
    vec4 _HairEffectDye;                            // how their hue, saturation and lightness change; w: how far up they reach
    vec4 _RimColorBlend, _RimColorAdd, _RimCompositeParamsA, _RimCompositeParamsB;
    vec4 _DissolveParam, _BurnParam;
    vec4 _CubemapColor, _RotationCubemapParams, _RotationCubemapParams1;  // of a light that wanders
    float _DarkCharacterCtrl, _DarkCharacterCtrlTimeline;                 // 1 for whom scripts darken
    vec4 _VlmValues[7];                                                   // see BakedRound
    float _VlmScale;                                                      // how much of it people get
    float _VolumetricShadow;                                              // how deep in baked shadow one stands
    float _GlowValue;                                                     // of a fox's ears and tail
    float _FacialMergeFactor;                                             // towards the eyelashes of a second face
};
uniform sampler2D _MainTex, _MainTex2, _HairEffectTex, _RotationCubemap;

#ifdef VERTEX
out vec3 fromEye, facing, tint;
out vec2 uv;
out vec4 fog;
#ifdef HAS_HAT_ON
out float inHat;
#endif

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    gl_Position = WorldToClip * world;
#ifdef HAS_HAT_ON
    inHat = dot(position, normalize(_HatLine.xyz + vec3(0, 1e-6, 0))) - _HatLine.w;
#endif
    fromEye = world.xyz - CameraPlace.xyz;
    tint = color.rgb;
    facing = mat3(toWorld) * normal;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    fog = FogAt(world.xyz, _DarkCharacterScale * max(_DarkCharacterCtrl, _DarkCharacterCtrlTimeline));
}
#else
in vec3 fromEye, facing, tint;
in vec2 uv;
in vec4 fog;
#ifdef HAS_HAT_ON
in float inHat;
#endif
out vec4 result;

/// The colour that somebody has chosen for the hair there.
vec3 Dyed()
{
#if defined(HAS_FASHION_ON)
    float strand = Strand(uv);
    vec3 dye = mix(_DyeColor0.rgb, _DyeColor1.rgb, clamp(1 - uv.y / max(_DyeColor1.w, 0.01), 0, 1));
    return strand < _DyeMaskRange.x || strand >= _DyeMaskRange.y ? dye : mix(dye, _DyeMaskColor.rgb, _DyeMaskColor.a);
#elif defined(HAS_DyeHSV)
    return OfHsv(_DyeHSV.xyz);
#else
    return _DyeColor0.rgb;
#endif
}

vec3 Tinted(vec3 color)
{
    vec3 turned = Turned(color, _HairEffectDye.x);
    return max(mix(vec3(dot(turned, vec3(0.3, 0.59, 0.11))), turned, 1 + _HairEffectDye.y) * (1 + _HairEffectDye.z), 0);
}

void main()
{
#ifdef HAS_HAT_ON
    if (inHat > 0) discard;
#endif
    ThinOut();
    vec4 base = texture(_MainTex, uv);
#if defined(HAS_FACIAL_MERGE_ON) && defined(HAS_MainTex2)
    base = mix(base, texture(_MainTex2, uv), _FacialMergeFactor);
#endif
    base *= _MainColor * vec4(Dyed() * tint, _DyeColor0.a);
    base.rgb = Turned(base.rgb, _DyeColor2.x) * mix(vec3(1), ToPicture(OnPeoplesSun(_CharacterHairBaseColor.rgb)), ToPeoplesSun.w);
#ifdef HAS_HAIR_EFFECT  // two shimmering patterns that move along the strands
    vec2 at = uv + _HairEffectParams1.xy;
    float one = texture(_HairEffectTex, at + vec2(0, Clock.x * _HairEffectParams.x)).r * _HairEffectParams.z;
    float other = texture(_HairEffectTex, at + vec2(0.5, Clock.x * _HairEffectParams.y)).r * _HairEffectParams.w;
    float reach = _HairEffectDye.w > 0 ? smoothstep(_HairEffectDye.w + 0.1, _HairEffectDye.w, uv.y) : 1;
    base.rgb = mix(base.rgb, Tinted(_HairEffectColor.rgb), clamp(one, 0, 1) * reach);
    base.rgb = mix(base.rgb, Tinted(_HairEffectColor1.rgb), clamp(other, 0, 1) * reach);
#endif
    float wave = uv.y < _LengthAndPermParams.x ? sin(6.283 * dot(uv.yx, _LengthAndPermParams.zw)) : 0;
    vec3 up = normalize(normalize(facing) + vec3(0, _LengthAndPermParams.z > 0 ? wave : 0, 0));
    vec3 toSun = ToPeoplesSun.xyz;
    vec3 sun = PeoplesSun(_CharacterLightColor.rgb * OnPeoplesSun(_CharacterHairLightColor.rgb)) * (1 - _VolumetricShadow);
    float across = dot(normalize(cross(up, vec3(1, 0, 0))), normalize(toSun - normalize(fromEye)));
    float shine = pow(sqrt(max(1 - across * across, 0)), 40) * max(dot(up, toSun) + 0.3, 0);
    vec3 light = AmbientOnPeople(up) + BakedRound(_VlmValues, up) * _VlmScale + sun * (0.3 + 0.7 * max(dot(up, toSun), 0)) +
                 LampLight(CameraPlace.xyz + fromEye, up);
    vec3 color = Lit(base.rgb, light) + base.rgb * _GlowValue + sun * shine * (0.15 + 0.3 * _SpecularColor.rgb) + _HighlightColor.rgb * _HighlightColor.a;
#ifdef HAS_RotationCubemapON
    color += Wandering(_RotationCubemap, fromEye, up, _CubemapColor, _RotationCubemapParams, _RotationCubemapParams1);
#endif
    color = Bewitched(color, uv, fromEye, up, _UFX_Color, vec4(_UFX_Tex_ST.xy, _UFX_Mask_ST.xy), _RimColorBlend, _RimColorAdd,
                      _RimCompositeParamsA, _RimCompositeParamsB, _DissolveParam, _BurnParam.x);
    result = Shown(vec4(InFog(color, fog), base.a));
}
#endif
