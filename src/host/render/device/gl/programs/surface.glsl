// Solid things in the light of the sun, the sky and lamps: scenery, people and what they wear.
//! draws Standard
//! draws Velmara Shaders/SceneProp/*
//! draws Mobile/Velmara Shaders/SceneProp/*
//! draws Low/Velmara Shaders/SceneProp/*
//! draws Velmara Shaders/Character/*
//! draws SimpleGPUSkinning/Character/*
//! fits _BumpMap _Cutoff _LODFade _DyeColor0 _DissolveParam _Glossiness
//! when _MainTex
//! when _SunShadowTex
//! when _StaticShadowTex
//! when _CustomShadowTex
//! when _RAINMAP
//! when _CausticsTex
//! when _BumpMap
//! when _DyeDecalMask
//! when _EyebrowMask
//! when _ColorLeft
//! when _CombinedProps4
//! when _DECAL_ON
//! when _DECAL_SILK_ON
//! when _DecalNormalTex
//! when _MaskTex
//! when _CHANGECOLOREFFECT_0N
//! when _FACIAL_MERGE_ON
//! when _MainTex2
//! when _SPARKLE_SKIN_ON
//! when _LipCubeIntensity
//! when _FACIALTOUCHMASK_ON
//! when _UNIVERSAL_FX_ON
//! when _RIMEFFECT_ON
//! when _BURNEFFECT_ON
//! when _ALPHATEST_ON
//! when _GPU_SKIN
//! when INSTANCING_ON
//! when _IsPartlyHomeDye
//! when _Lightmap
//! when _VLightmapTex
//! when _Metallic
//! when _SpecularParam
//! when _SSSSpecParam
//! when _RotationCubemapON
//! when _NearFade
//! when _Effect_Range
//! when _FlapSpeed
//! unset _Color 1 1 1 1
//! unset _MainColor 1 1 1 1
//! unset _DyeMaskColor 1 1 1 1
//! unset _DyeColor3 1 1 1 1
//! unset _DyeColor4 1 1 1 1
//! unset _DecalColor 1 1 1 1
//! unset _DecalParam 0 0 0 1
//! unset _MaskTilingOffset 1 1 0 0
//! unset _Alpha 1
//! unset _Effect_Range 1
//! unset _BurnParam 1
//! unset _SceneLightGlobalParams 1 1 1 0
//! unset _EnvStrength 1
//! unset _VlmScale 1
//! unset _RotationCubemapParams 1 1 0 0
//! unset _RotationCubemapParams1 1 1 1 1
//! unset _CharacterEyeLightColor 1 1 1 1
//! unset _CharacterSkinMLIntensity 1
//! unset _CharacterSkinSpecIntensity 1
//! unset _SpecularColor 1 1 1 1
//! unset _CharacterEyeLightScale 1
//! unset _CombinedProps4 1 1 1 1
//! unset _CharacterShadowIntensity 1
//! unset _CausticsTex black
//! unset _FacialTouchMask black
//! unset _FacialTouchPart white
//! unset _FacialTouchFlow black
//! unset _StencilOp 2
//! unset _MainTex white
//! unset _MainRightTex white
//! unset _HomeDyeMask black
//! unset _EyebrowMask2 transparent
//! unset _DecalTex transparent
//! unset _DecalTex2 transparent
//! unset _Lightmap white

layout(std140) uniform Values {
    vec4 _Color, _MainColor, _MainTex_ST;
    vec4 _DyeColor0, _DyeColor1, _DyeMaskColor;       // of the areas that may be dyed, which are red, green and blue in their mask,
    vec4 _DyeColor3, _DyeColor4;                      // yellow and cyan;
    vec4 _DyeColor2;                                  // x: how far the hue is turned on all of them
    vec4 _FacialParams;                               // y: how smooth lips are; z: 1 where the picture of the face has the skin's colour
    vec4 _EyebrowHSV;
    vec4 _ColorLeft, _ColorRight;                     // of the irises,
    vec4 _CombinedProps0, _CombinedProps3;            // and x, y: 1 / how large the left and the right one are, and their pupils
    vec4 _CombinedProps4;                             // z: how bright the glint in them is
    vec4 _DecalTex_ST, _DecalColor, _DecalTransform;  // z: its turn, from 0 to 1; w: the space between copies
    vec4 _DecalTiling;                                // z, w: 1 where it is repeated across, up
    vec4 _DecalParam;                                 // on clothes, how smooth, how metallic it is, how much that counts, how dense it is
    vec4 _DecalTypePara;                              // on skin, z: 1 when it is raised
    vec4 _EyebrowHSV2, _DecalTex2_ST, _DecalColor2, _DecalTransform2;  // of the second face, while one blends into it
    vec4 _FacialTouchParams, _FacialTouchFlowParams, _FacialTouchPos;  // see touch_grid.glsl
    vec4 _StarParamEye, _StarParamRightEye, _StarParamFace, _StarParamMouth;  // glitter: how dense, how bright, how large it is
    vec4 _ColorEye, _ColorEyeRight, _ColorFace, _ColorMouth;
    vec4 _MaskTilingOffset;
    vec4 _ChangeDissolveParam, _EdgeColor;  // how far new colours have come over clothes, the width of their edge, the tiling
    vec4 _HighlightColor, _UFX_Color, _UFX_Tex_ST, _UFX_Mask_ST;
    vec4 _EmissionParam;                    // how much it glows, how often a second it breathes, and how much darker it is then
    vec4 _RimColorBlend, _RimColorAdd, _RimCompositeParamsA, _RimCompositeParamsB;
    vec4 _DissolveParam, _BurnParam;                                  // x: how strong the edge burns
    vec4 _CubemapColor, _RotationCubemapParams, _RotationCubemapParams1;  // of a light that wanders
    vec4 _SceneLightGlobalParams;           // of the weather: how much scenery glows, and how much its baked light counts
    float _EmissionBreath, _EnvStrength;    // how much what glows flickers, up to 20, and how bright the surroundings are in metal
    float _Alpha, _Cutoff, _Metallic, _MaskAlpha, _FacialMergeFactor, _LipCubeIntensity;
    float _DarkCharacterCtrl, _DarkCharacterCtrlTimeline;  // 1 for whom scripts darken
    float _NearFade;           // metres: what is nearer to the camera is gone, and at twice as many all is there
    float _Effect_Range;       // how much of a wall is still there
    float _FlapSpeed;          // of a bird's wings
    float _WobbleX, _WobbleZ;  // how much the top of a liquid leans
#ifdef HAS_GPU_SKIN
    float _boneAniFrameCount;  // of a flock
    float _boneTextureBlockHeight;
#endif
#ifdef HAS_SpecularParam                                         // only characters have it
    vec4 _CharacterEyeLightColor, _CharacterSkinAddColor;        // of the sun on eyes, and of more light on skin
    float _CharacterSkinMLIntensity, _CharacterShadowIntensity;  // how much sun skin gets, and how dark shadows are on people
    float _CharacterGlobalEmissionScale, _VlmScale;              // how much more they glow, and get of baked light
    vec4 _VlmValues[7];                                          // see BakedRound
    float _VolumetricShadow;                                     // how deep in baked shadow one stands
    float _GlowValue;                                            // of a fox's ears and tail
    float _CharacterEyeLightScale;                               // how much sun eyes get
    vec4 _CharacterEnvironmentScale;                             // of the surroundings, which people mirror a little
    vec4 _CharacterSkinColorScale, _CharacterGameSpecColor;      // of the sun on skin, and of its shine there
    vec4 _SSSSpecParam;                                          // y: how much their skin shines,
    float _CharacterSkinSpecIntensity;                           // and everybody's
    vec4 _SpecularParam, _SpecularColor;                         // how much clothes shine, and how smooth they are
#ifdef HAS_CustomShadowTex
    mat4 _CustomShadowMatrix;
    float _CustomShadowBias, _SoftShadowType;  // the latter: above 1 for whom the picture of his own shadows is
#endif
#endif
#ifdef HAS_IsPartlyHomeDye
    vec4 _HomeDyeColor[8];  // of the parts of furniture; alpha: how strong
#endif
};
#ifdef HAS_INSTANCING_ON
layout(std140) uniform Instances {  // of a crowd
    float frameIndex[MAX_MODELS];
    float preFrameIndex[MAX_MODELS], transitionProgress[MAX_MODELS];  // where it comes from another clip, and how far it has come
    vec4 _LightmapScaleOffset[MAX_MODELS];
};
#endif
uniform sampler2D _MainTex, _MainTex2, _MainRightTex, _BumpMap, _DyeDecalMask, _EyebrowMask, _DecalTex, _MaskTex, _EyebrowMask2, _DecalTex2, _StarMask, _ChangeTex, _ChangeDissolveTex, _CausticsTex;
uniform sampler2D _EnvCubemapTexPBR, _RotationCubemap, _Lightmap, _FacialTouchMask, _FacialTouchPart, _FacialTouchFlow;
uniform sampler2D _DecalNormalTex;
uniform sampler2D _HomeDyeMask;  // which part of furniture lies where: from black, the first, in eight steps of red

#if defined(HAS_DecalNormalTex) && (defined(HAS_DECAL_ON) || defined(HAS_DECAL_SILK_ON))
#define HAS_RAISED_DECAL
#endif

/// What a colour is multiplied by where the sun doesn't reach it, and where it does.
void LightOn(vec3 up, out vec3 inShade, out vec3 inSun)
{
    float breath = 1 - _EmissionParam.z * (1 - abs(fract(Clock.x * _EmissionParam.y) * 2 - 1));
    breath *= 1 - _EmissionBreath * (0.5 + 0.5 * sin(Clock.x * 23) * sin(Clock.x * 7)) / 20;
    vec3 around = Ambient(up), sun = SunColor.rgb, toSun = ToSun.xyz, glow = OwnGlow.rgb + _EmissionParam.x * 0.5 * breath;
#ifdef HAS_SpecularParam
    around = AmbientOnPeople(up) + BakedRound(_VlmValues, up) * _VlmScale;
    toSun = ToPeoplesSun.xyz;
    glow = (glow + _GlowValue) * (1 + _CharacterGlobalEmissionScale);
#ifdef HAS_SSSSpecParam  // only their skin
    sun = PeoplesSun(_CharacterLightColor.rgb * OnPeoplesSun(_CharacterSkinLightColor.rgb)) * mix(1, _CharacterSkinMLIntensity, ToPeoplesSun.w);
    sun *= mix(vec3(1), 0.8 + 0.5 * _CharacterSkinColorScale.rgb, ToPeoplesSun.w);
    glow += _CharacterSkinAddColor.rgb * ToPeoplesSun.w;
#elif defined(HAS_CombinedProps4)  // and eyes
    sun = PeoplesSun(_CharacterEyeLightColor.rgb) * mix(1, _CharacterEyeLightScale / 0.7, ToPeoplesSun.w);  // 0.7 is usual
#else
    sun = PeoplesSun(_CharacterClothingLightColor.rgb);
#endif
#else
    glow *= _SceneLightGlobalParams.x;
#endif
    inShade = Lit(vec3(1), around);
    inSun = Lit(vec3(1), around + sun * max(dot(up, toSun), 0));
    inShade += glow, inSun += glow;
}

#ifdef VERTEX
/// Differs among the animals of a flock, as no two are of the same size.
float Phase()
{
    return length(ModelToWorld()[0].xyz) * 500;
}

#ifdef HAS_GPU_SKIN
uniform sampler2D _boneTexture;  // frame by frame and bone by bone three texels, the rows of its matrix

/// Where a baked clip has moved the vertex in that frame. The mesh has the bones' weights as its colours.
mat4 PosedAt(int frame)
{
    int width = textureSize(_boneTexture, 0).x, bones = int(_boneTextureBlockHeight);
    mat4 sum = mat4(0);
    for (int i = 0; i < 4; ++i) {
        int first = (frame * bones + int(uv2[i])) * 3;
        vec4 rows[3];
        for (int row = 0; row < 3; ++row) rows[row] = texelFetch(_boneTexture, ivec2((first + row) % width, (first + row) / width), 0);
        if (color[i] > 0) sum += transpose(mat4(rows[0], rows[1], rows[2], vec4(0, 0, 0, 1))) * color[i];
    }
    return sum;
}

mat4 Posed()
{
#ifdef HAS_INSTANCING_ON
    mat4 pose = PosedAt(int(frameIndex[gl_InstanceID]));
    float before = preFrameIndex[gl_InstanceID], progress = transitionProgress[gl_InstanceID];
    return before < 0 || progress >= 1 ? pose : PosedAt(int(before)) * (1 - progress) + pose * progress;
#else
    return PosedAt(int(mod(Clock.x * 30 + Phase(), max(_boneAniFrameCount, 1))));
#endif
}
#endif

out vec3 shadow, facing, fromEye;
out vec3 inShade, inSun;  // enough for what has no bumps
out vec2 uv;
out vec4 tint;
out vec4 fog;
#ifdef HAS_BumpMap
out vec4 along;
#endif
#ifdef HAS_ColorLeft
out vec4 iris;  // alpha: 1 on the left one, 2 on the right one, 0 on the white of the eye
out vec2 inIris;
#endif
#ifdef HAS_Lightmap
out vec2 baked;
#endif
#ifdef HAS_SPARKLE_SKIN_ON
out float toRight;
#endif

void main()
{
    mat4 toWorld = ModelToWorld();
#ifdef HAS_GPU_SKIN
    if (textureSize(_boneTexture, 0).x > 1) toWorld *= Posed();
#endif
    vec4 world = toWorld * vec4(position, 1);
#ifdef HAS_FlapSpeed
    world.xyz += toWorld[1].xyz * abs(position.x) * 0.6 * sin(Clock.x * _FlapSpeed + Phase());
#endif
    if (normal.y > 0.5 || position.y > 0.0)  // the top with the sides' upper edge
        world.y += dot((mat3(toWorld) * position).xz, vec2(_WobbleX, _WobbleZ));
#ifdef HAS_ColorLeft
    bool isRight = position.x > 0;
    float told = isRight ? _CombinedProps3.x : _CombinedProps0.x, size = told > 0 ? 1 / max(told, 0.6) : 1;
    iris = color.g > 0.5 ? vec4(0) : isRight ? vec4(_ColorRight.rgb, 2) : vec4(_ColorLeft.rgb, 1);
    inIris = normalize(normal * vec3(2, 2, 1)).xy;                                            // it is half as deep as wide
    if (iris.a > 0) world.xyz += mat3(toWorld) * vec3(normal.xy, 0) * (size - 1) * 0.012;  // half as wide as it is, in metres
#endif
#ifdef HAS_SPARKLE_SKIN_ON
    toRight = position.x;
#endif
    gl_Position = WorldToClip * world;
    facing = mat3(toWorld) * normal;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
#ifdef HAS_Lightmap
    baked = LightmapUv();
#ifdef HAS_INSTANCING_ON
    baked = baked * _LightmapScaleOffset[gl_InstanceID].xy + _LightmapScaleOffset[gl_InstanceID].zw;
#endif
#endif
    tint = _Color * mix(_MainColor, vec4(1), _FacialParams.z) * OwnColor;
#ifndef HAS_GPU_SKIN
    tint *= VertexColor();
#endif
    vec3 up = normalize(facing);
    LightOn(up, inShade, inSun);
    shadow = InSunShadow(world.xyz + up * 0.12);
#ifdef HAS_SpecularParam
    fog = FogAt(world.xyz, _DarkCharacterScale * max(_DarkCharacterCtrl, _DarkCharacterCtrlTimeline));
#else
    fog = FogAt(world.xyz);
#endif
    fromEye = world.xyz - CameraPlace.xyz;
#ifdef HAS_BumpMap
    along = vec4(mat3(toWorld) * tangent.xyz, tangent.w);
#endif
}
#else
in vec3 shadow, facing, fromEye;
#if !defined(HAS_BumpMap) && !defined(HAS_RAISED_DECAL)
in vec3 inShade, inSun;
#endif
in vec2 uv;
in vec4 tint;
in vec4 fog;
#ifdef HAS_BumpMap
in vec4 along;
#endif
#ifdef HAS_ColorLeft
in vec4 iris;
in vec2 inIris;
#endif
#ifdef HAS_Lightmap
in vec2 baked;
#endif
#ifdef HAS_SPARKLE_SKIN_ON
in float toRight;
#endif
out vec4 result;

float printed = 0;  // how much of a decal is there

/// Where this is on what is painted on it at a place and with a turn of its own: from 0 to 1, or beside it.
vec2 OnDecal(vec4 tiling, vec4 transform)
{
    float angle = transform.z * 6.2832, apart = 1 + max(transform.w, 0);
    vec2 at = (uv - tiling.zw) * tiling.xy - 0.5;
    at -= apart * round(at / apart) * vec2(equal(_DecalTiling.zw, vec2(1)));
    return vec2(at.x * cos(angle) + at.y * sin(angle), at.y * cos(angle) - at.x * sin(angle)) + 0.5;
}

vec4 Decal(sampler2D picture, vec4 tiling, vec4 transform)
{
    vec2 at = OnDecal(tiling, transform);
    return max(abs(at.x - 0.5), abs(at.y - 0.5)) < 0.5 ? texture(picture, at) : vec4(0);
}

#ifdef HAS_RAISED_DECAL
/// Which way a surface that faces `up` faces where its decal has bumps.
vec3 Raised(vec3 up)
{
    vec2 at = OnDecal(_DecalTex_ST, _DecalTransform), across = dFdx(at), along = dFdy(at);
    vec3 toRight = cross(dFdy(fromEye), up), toTop = cross(up, dFdx(fromEye));
    vec3 right = toRight * across.x + toTop * along.x, top = toRight * across.y + toTop * along.y;
    vec3 bump = texture(_DecalNormalTex, at).xyz * 2 - 1;
#ifdef HAS_SSSSpecParam
    printed *= _DecalTypePara.z;
#endif
    float size = max(length(right), length(top)) * sign(dot(cross(dFdx(fromEye), dFdy(fromEye)), up));
    return size != 0 ? normalize(mix(up, mat3(right / size, top / size, up) * bump, printed)) : up;
}
#endif

/// Bright points of a colour.
vec3 Glitter(float amount, vec4 params, vec4 color)
{
    float chance = fract(sin(dot(floor(uv * 400 / max(params.w, 0.2)), vec2(12.9898, 78.233))) * 43758.5453);
    return chance < params.y * 0.2 ? color.rgb * params.z * amount : vec3(0);
}

#ifdef HAS_ColorLeft
/// The iris with its pupil and a glint. The white round it is plain.
vec3 Eye(vec3 color)
{
    if (iris.a < 0.5) return color;
    bool isRight = iris.a > 1.5;
    vec2 at = inIris * 0.5 + 0.5;
    color = (color + iris.rgb) * (isRight ? texture(_MainRightTex, at) : texture(_MainTex, at)).rgb;
    float pupil = isRight ? _CombinedProps3.y : _CombinedProps0.y;
    if (length(inIris) < pupil) color = vec3(0.03);
    return color + smoothstep(0.25, 0.15, distance(inIris, vec2(0.3, 0.35))) * _CombinedProps4.z * 0.5;
}
#endif

/// The surface's own colour there.
vec4 Painted()
{
    vec4 base = tint;
#ifdef HAS_ColorLeft
    base.rgb = Eye(base.rgb) * 0.9;  // which leaves them round in the sun
#elif defined(HAS_FACIAL_MERGE_ON) && defined(HAS_MainTex2)  // eyelashes
    base *= mix(texture(_MainTex, uv), texture(_MainTex2, uv), _FacialMergeFactor);
#elif defined(HAS_MainTex)
    base *= texture(_MainTex, uv);
#endif
#ifdef HAS_CHANGECOLOREFFECT_0N
    float ahead = texture(_ChangeDissolveTex, uv * _ChangeDissolveParam.z).r - _ChangeDissolveParam.x;
    if (ahead < 0) base = tint * texture(_ChangeTex, uv);
#endif
#ifdef HAS_DyeDecalMask
    vec3 dyed = texture(_DyeDecalMask, uv).rgb;
    float fourth = min(dyed.r, dyed.g), fifth = min(dyed.g, dyed.b);
    dyed -= vec3(fourth, max(fourth, fifth), fifth);
    base.rgb *= mix(vec3(1), _DyeColor0.rgb, dyed.r) * mix(vec3(1), _DyeColor1.rgb, dyed.g) * mix(vec3(1), _DyeMaskColor.rgb, dyed.b) *
                mix(vec3(1), _DyeColor3.rgb, fourth) * mix(vec3(1), _DyeColor4.rgb, fifth);
    base.rgb = mix(base.rgb, Turned(base.rgb, _DyeColor2.x), clamp(dot(dyed, vec3(1)) + fourth + fifth, 0, 1));
#endif
#ifdef HAS_IsPartlyHomeDye
    vec4 dye = _HomeDyeColor[min(int(texture(_HomeDyeMask, uv).r * 8), 7)];
    base.rgb *= mix(vec3(1), dye.rgb, dye.a);
#endif
#ifdef HAS_CHANGECOLOREFFECT_0N
    if (ahead >= 0 && ahead < _ChangeDissolveParam.y) base.rgb = _EdgeColor.rgb;
#endif
    float first = 1;  // how much the face is the first of two
#ifdef HAS_FACIAL_MERGE_ON
    first -= _FacialMergeFactor;
    base.rgb = mix(base.rgb, OfHsv(_EyebrowHSV2.xyz), texture(_EyebrowMask2, uv).a * _EyebrowHSV2.w * (1 - first));
    vec4 second = Decal(_DecalTex2, _DecalTex2_ST, _DecalTransform2) * _DecalColor2;
    base.rgb = mix(base.rgb, second.rgb, second.a * (1 - first));
#endif
#ifdef HAS_EyebrowMask
    base.rgb = mix(base.rgb, OfHsv(_EyebrowHSV.xyz), texture(_EyebrowMask, uv).a * _EyebrowHSV.w * first);
#endif
#if defined(HAS_DECAL_ON) || defined(HAS_DECAL_SILK_ON)
    vec4 decal = Decal(_DecalTex, _DecalTex_ST, _DecalTransform) * _DecalColor;
    printed = decal.a * _DecalParam.w * first;
    base.rgb = mix(base.rgb, decal.rgb, printed);
#endif
#ifdef HAS_SPARKLE_SKIN_ON
    vec4 where = texture(_StarMask, uv);
    bool isRight = toRight > 0, hasOwn = isRight && _ColorEyeRight.rgb != vec3(0);
    base.rgb += Glitter(where.r, isRight ? _StarParamRightEye : _StarParamEye, hasOwn ? _ColorEyeRight : _ColorEye) +
                Glitter(where.g, _StarParamFace, _ColorFace) +
                Glitter(where.b, _StarParamMouth, _ColorMouth);
#endif
#ifdef HAS_MaskTex  // dust, until somebody wipes it off
    float dust = _MaskAlpha * (1 - texture(_MaskTex, uv * _MaskTilingOffset.xy + _MaskTilingOffset.zw).r);
    base.rgb = mix(base.rgb, vec3(0.55, 0.5, 0.42), dust);
#endif
    return base;
}

void main()
{
    ThinOut();
#ifdef HAS_NearFade
    if (Grid() >= length(fromEye) / _NearFade - 1) discard;
#endif
#ifdef HAS_Effect_Range
    if (Grid() >= _Effect_Range) discard;
#endif
    vec4 base = Painted();
#ifdef HAS_ALPHATEST_ON
    if (base.a < _Cutoff) discard;
#endif
    vec3 up = normalize(facing);
#ifdef HAS_BumpMap
    vec3 bump = texture(_BumpMap, uv).xyz * 2 - 1;
    vec3 right = along.xyz - up * dot(up, along.xyz);
    if (dot(right, right) > 0.0001) up = normalize(mat3(normalize(right), cross(up, normalize(right)) * along.w, up) * bump);
#endif
#ifdef HAS_RAISED_DECAL
    up = Raised(up);
#endif
#if defined(HAS_BumpMap) || defined(HAS_RAISED_DECAL)
    vec3 inShade, inSun;
    LightOn(up, inShade, inSun);
#endif
#if defined(HAS_RAINMAP) && !defined(HAS_SpecularParam)
    if (base.a > 0.95 && !IsDry && InTheOpen(CameraPlace.xyz + fromEye)) base.rgb = Weathered(base.rgb, up);  // none lies on glass
#endif
    float sunlit = SunlitAt(CameraPlace.xyz + fromEye + up * 0.12, shadow);
#ifdef HAS_VLightmapTex
    vec4 bakedHere = Baked(CameraPlace.xyz + fromEye);
    sunlit *= 1 - bakedHere.a;
#endif
#ifdef HAS_SpecularParam
#ifdef HAS_VLightmapTex
    bakedHere.rgb = max(bakedHere.rgb - BakedRound(_VlmValues, up), 0) * _VlmScale;  // the rest lights them already
#endif
#ifdef HAS_CustomShadowTex
    vec3 place = CameraPlace.xyz + fromEye + up * 0.01;
    if (_SoftShadowType > 1) sunlit = min(sunlit, SunlitOnSelf(place, _CustomShadowMatrix, _CustomShadowBias));
#endif
    sunlit = 1 - (1 - min(sunlit, 1 - _VolumetricShadow)) * mix(1, _CharacterShadowIntensity, ToPeoplesSun.w);
#endif
    vec3 light = mix(inShade, inSun, sunlit);
#ifdef HAS_Lightmap
    light *= texture(_Lightmap, baked).rgb * mix(0.7, 1, _SceneLightGlobalParams.y);
#endif
#ifdef HAS_VLightmapTex
    light = Brighter(light, bakedHere.rgb);
#endif
#ifdef LAMPLIT
    light = Brighter(light, LampLight(CameraPlace.xyz + fromEye, up));
#endif
#ifdef HAS_CausticsTex
    light = Brighter(light, Caustics(_CausticsTex, CameraPlace.xyz + fromEye, up, sunlit));
#endif
    vec3 color = base.rgb * light + _HighlightColor.rgb * _HighlightColor.a;
#ifdef HAS_SpecularParam
    vec3 way = normalize(fromEye), shine = PeoplesSun(_CharacterLightColor.rgb) * sunlit;
    float mirrored = max(dot(up, normalize(ToPeoplesSun.xyz - way)), 0);
#ifdef HAS_SSSSpecParam
    shine *= pow(mirrored, 16) * _SSSSpecParam.y * mix(vec3(1), _CharacterGameSpecColor.rgb * _CharacterSkinSpecIntensity, ToPeoplesSun.w);
#else
    float counts = clamp(printed * _DecalParam.z, 0, 1), metal = counts * _DecalParam.y;
    vec2 gloss = mix(_SpecularParam.xy, vec2(10, 1) * _DecalParam.x, counts);  // how bright, how smooth
    shine *= pow(mirrored, mix(4, 60, clamp(gloss.y, 0, 1))) * gloss.x * _SpecularColor.rgb;
    color = mix(color, ToPicture(Ambient(reflect(way, up)) + shine) * base.rgb, metal * 0.7);
#endif
    vec3 around = ToPicture(Ambient(reflect(way, up))) * mix(vec3(1), _CharacterEnvironmentScale.rgb, ToPeoplesSun.w);
    color += (shine + around * light * pow(1 - abs(dot(way, up)), 3)) * 0.05;
#endif
#ifdef HAS_Metallic
    color = mix(color, Surroundings(_EnvCubemapTexPBR, reflect(fromEye, up), 0) * _EnvStrength * base.rgb, _Metallic * 0.7);
#endif
#ifdef HAS_FACIALTOUCHMASK_ON
    float part = texture(_FacialTouchMask, uv).r, away = distance(CameraPlace.xyz + fromEye, _FacialTouchPos.xyz);
    float flow = texture(_FacialTouchFlow, vec2(away * 8 - _FacialTouchFlowParams.x)).r * exp(-15 * away);
    bool isTouched = part >= _FacialTouchParams.x && part <= _FacialTouchParams.y;
    color = mix(color, vec3(0.6, 0.9, 1), max(isTouched ? texture(_FacialTouchPart, uv).r * 0.4 : 0, flow) * _FacialTouchParams.z);
#endif
#ifdef HAS_LipCubeIntensity  // the smoother, the smaller the light on them is
    float gleam = pow(max(-dot(normalize(up.xz + 0.001), normalize(fromEye.xz + 0.001)), 0), mix(4, 200, clamp(_FacialParams.y, 0, 1)));
    color += light * smoothstep(0.6, 1, texture(_StarMask, uv).b) * _LipCubeIntensity * gleam * 0.3;
#endif
#ifdef HAS_RotationCubemapON
    color += Wandering(_RotationCubemap, fromEye, up, _CubemapColor, _RotationCubemapParams, _RotationCubemapParams1);
#endif
    color = Bewitched(color, uv, fromEye, up, _UFX_Color, vec4(_UFX_Tex_ST.xy, _UFX_Mask_ST.xy), _RimColorBlend, _RimColorAdd,
                      _RimCompositeParamsA, _RimCompositeParamsB, _DissolveParam, _BurnParam.x);
    float thick = fog.a;
#ifndef HAS_SpecularParam
    thick = min(thick, MostFog());
#endif
    result = Shown(vec4(InFog(color, vec4(fog.rgb, thick)), base.a * _Alpha));
}
#endif
