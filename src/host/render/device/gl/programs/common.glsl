// Stands before every program. A program is one file with both stages:
//
//     //! draws UI/Default            a shader that it draws; a last * stands for any end, the longest name counts
//     //! draws Hair* : ShadowCaster  only that pass, by its name, its tag or its number
//     //! when _BumpMap               defines HAS_BumpMap where the material has such a picture, or a number that isn't 0, and it
//                                     isn't what "unset" says of it;
//     //! when BLOOM                  or HAS_BLOOM, where such a keyword is on
//     //! unset _ZWrite 0             what a property is where neither the material nor its shader has it; a picture is
//                                     "white", "black", "gray" or "bump"
//     //! fits _BumpMap _Cutoff       takes a shader that no program names, if no other knows more of its properties
//     //! fills _OutputTexture        stands for a compute kernel, which "draws" names like a pass, and draws that picture
//
//     layout(std140) uniform Values { what it wants of the material: properties by their names
//         vec4 _Color;
//     };
//     layout(std140) uniform Instances { the same of what each model of a draw has for itself, by gl_InstanceID
//         vec4 _Shadow[MAX_MODELS];
//     };
//     uniform sampler2D _MainTex;
//
//     #ifdef VERTEX ... #else ... #endif
//
// A text without VERTEX fills an area: it is only the second stage, with `uv` as the place on the picture and `result` to set.
//
// Blending, depth, culling and stencil follow the material's properties, and without them its queue. A text that uses PASS
// becomes a program for each pass of its shader, with that number.

layout(std140) uniform View {
    mat4 ToView, ToClip, WorldToClip;
    vec4 CameraPlace;  // in the world
    vec4 TargetSize;   // in pixels, then 1 / that
    vec4 FullSize;     // the same at full resolution: for what keeps its width on the screen while dynamic resolution is lower
    vec4 Clock;        // seconds of the game, of the last frame
    vec4 ToSun, SunColor, SkyLight, SideLight, GroundLight;  // the first one's w: how dark the sun's shadows are
    vec4 ToPeoplesSun;                // the side from which people are lit; w: 1 if also in colours of their own
    vec4 LampPlaces[MAX_LAMPS];       // w: 1 / the square of how far it reaches
    vec4 LampColors[MAX_LAMPS];       // w: from the edge of a spot light's cone to its full light, as 1 / the difference of cosines
    vec4 LampWays[MAX_LAMPS];         // where a spot light shines, and the cosine at the edge of its cone
    vec4 Sight, SightRight, SightUp;  // from the camera to what it sees a metre ahead: left and bottom, and from there on
    vec4 Depths;                      // from depth to 1 / metres ahead
};

// Values of all shaders. Add what a program needs; materials don't change them.
layout(std140) uniform Scene {
    mat4 _SunShadowMatrix;  // to the place in the picture of the sun's shadows
    vec4 _FogInfo;          // where the fog begins, its density, that of the distance; w: from -3, only low down, to -40, in a thick layer
    vec4 _FogInfo2;         // height: what it is at 0 and how fast it goes down; the same for the change of colour
    vec4 _FogInfo3;         // height and softness of the fog before the sky, its density towards the sun (1.5 is even), the upper limit
    vec4 _FogInfo4;         // how grey things are far off, and how bright that grey is
    vec4 _FogColor1, _FogColor2, _FogColor3;  // near the ground, above, and towards the sun
    vec4 _CharacterAmbient;                   // how much more light from all sides people get, so that their faces are seen
    vec4 _CharacterLightColor, _CharacterSkinLightColor, _CharacterHairLightColor, _CharacterClothingLightColor;
    float _CharacterLightningStrength;        // how much light a flash throws on them
    float _OutputAlpha;                       // 1 while the coverage of characters is drawn, for a picture of its own
    float _DarkCharacterScale;                // how dark those characters are whom scripts darken,
    vec4 _DarkWorldScale;                     // and everything else; the sky
    float _PaintingSkyAlphaAdd;               // how much denser painted hills are
    vec4 _PlayerPos;                          // w: 1 while he moves
    vec4 _SwimWaveSampleParams;               // where the picture of a swimmer's waves lies: its middle, and its side in metres
    vec4 _FlowmapCoverArea;                   // where the picture of his trail lies, in which flowers glow: its middle and its side
    float _FlowmapTrailBrightness;
    vec4 _CausticsGlobalParams1;              // of the light on the ground below water: scale, strength, reach;
    vec4 _CausticsGlobalParams2;              // whether it is the sun's, how it fades towards its rim, and how much in shadows;
    vec4 _CausticsGlobalParams3;              // its colour; the w of all three: the way to its own light
    vec4 _RainSnowParams;                     // while _RAINMAP: how much it rains, how much snow lies; how dark is what is wet, how white snow
    float _RainRippleStrength;
    float _TopViewOn;                           // 1 while there is a picture of roofs:
    vec4 _TopViewAreaParams, _TopViewRSParams;  // its corner and its size; w: how far down it sees
    vec4 _VLightmapOffset, _VLightmapScale;     // the same of a picture of baked light
    vec4 _VLM_Strength;                         // of its light and its shadows; z, w: both by day and by night
    float _VLightmapHDRScale;
    mat4 _WorldToStaticShadow[4];             // to the parts of the picture of shadows that stay,
    vec4 _StaticShadowSplitSpheres[4];        // and where each of them counts: the middle, and the square of how far
    vec4 _StaticShadowBias;                   // how much deeper than each picture a place may lie and still be lit,
    float _StaticShadowSoftness;              // and how soft their shadows' edges are, as a part of the picture
};

layout(std140) uniform Object {
    vec4 UvPart;  // offset and size of the part of a picture that is shown, or that has a renderer's baked light
    float Fade;   // where FADES is defined: how much of the object is there, from 0 to 1; negative if it gives way to another
    uint Lamps;                // a bit for each that shines on it
    bool IsShaded;             // whether shadows fall on it
    bool IsDry;                // whether rain and snow spare it
    vec4 OwnColor, OwnGlow;    // what scripts have set for this one
    mat4 ToWorld[MAX_MODELS];
};

// Lights and the sky's colours are linear. What is drawn has the colours of pictures, whose squares are light.
vec3 ToPicture(vec3 light)
{
    return sqrt(max(light, 0));
}

/// Light from all sides on what faces `up`.
vec3 Ambient(vec3 up)
{
    return mix(SideLight.rgb, up.y > 0 ? SkyLight.rgb : GroundLight.rgb, abs(up.y));
}

/// The same on people. In the sun they get more of it, so that their faces are seen; under a dull sky there is enough. Lightning
/// lights those in the world from all sides.
vec3 AmbientOnPeople(vec3 up)
{
    vec3 light = Ambient(up);
    return light + min(light, 0.3) * _CharacterAmbient.rgb + 0.2 * _CharacterLightningStrength * ToPeoplesSun.w;
}

/// The light that was baked round a person, on what faces `up`: as harmonics, two for each colour and one for all.
vec3 BakedRound(vec4 harmonics[7], vec3 up)
{
    vec4 first = vec4(up, 1), second = up.xyzz * up.yzzx;
    vec3 light = harmonics[6].xyz * (up.x * up.x - up.y * up.y);
    for (int i = 0; i < 3; ++i) light[i] += dot(harmonics[2 * i], first) + dot(harmonics[2 * i + 1], second);
    return max(light, 0);
}

/// A surface of this colour under so much light. White stays a little below the brightest, which is left to what shines.
vec3 Lit(vec3 color, vec3 light)
{
    return color * ToPicture(light * 0.75);
}

/// The sun on people, or in its place a light of their own. Shaders get its colour made linear, unlike the sun's.
vec3 PeoplesSun(vec3 color)
{
    return mix(SunColor.rgb, ToPicture(color), ToPeoplesSun.w);
}

/// What the colour of light on skin or hair, or of hair itself, adds to people's light. A cutscene makes both brighter or darker
/// together, which counts once.
vec3 OnPeoplesSun(vec3 own)
{
    vec3 light = _CharacterLightColor.rgb;
    float most = max(light.r, max(light.g, light.b)), ownMost = max(own.r, max(own.g, own.b));
    return own / max(clamp(most, min(ownMost, 1), max(ownMost, 1)), 0.001);
}

/// What is lit already, with more light on it: little where it is bright, unless the light is strong.
vec3 Brighter(vec3 lit, vec3 light)
{
    return sqrt(lit * lit + light * 0.75 * max(1 - lit * lit / (1 + light * light * 0.25), 0));
}

#ifdef HAS_VLightmapTex
uniform sampler2D _VLightmapTex;

/// The light that was baked for a place, and in alpha how much of the sun doesn't reach it.
vec4 Baked(vec3 place)
{
    vec2 strength = max(_VLM_Strength.xy, _VLM_Strength.zw), at = (place.xz - _VLightmapOffset.xz) / _VLightmapScale.xz;
    return at == clamp(at, 0, 1) ? texture(_VLightmapTex, at) * vec4(vec3(strength.x * _VLightmapHDRScale), strength.y) : vec4(0);
}
#endif

/// The light of the lamps that reach this object, on what faces `up` there.
vec3 LampLight(vec3 place, vec3 up)
{
    vec3 light = vec3(0);
#ifdef LAMPLIT
    for (int i = 0; Lamps >> i != 0u; ++i) {
        if ((Lamps >> i & 1u) == 0u) continue;
        vec3 way = LampPlaces[i].xyz - place;
        float near = max(1 - dot(way, way) * LampPlaces[i].w, 0);
        way = normalize(way);
        float inCone = clamp((dot(-way, LampWays[i].xyz) - LampWays[i].w) * LampColors[i].w, 0, 1);
        light += LampColors[i].rgb * near * near * inCone * max(dot(up, way) * 0.7 + 0.3, 0);
    }
#endif
    return light;
}

vec3 OfHsv(vec3 hsv)
{
    return hsv.z * mix(vec3(1), clamp(abs(fract(hsv.x + vec3(0, 2, 1) / 3) * 6 - 3) - 1, 0, 1), hsv.y);
}

/// The colour with its hue turned that far round, once by 1.
vec3 Turned(vec3 color, float hue)
{
    vec3 grey = vec3(0.57735);
    float angle = hue * 6.2832;
    return max(mix(grey * dot(grey, color), color, cos(angle)) + cross(grey, color) * sin(angle), 0);
}

/// A colour in a cube of colours whose slices stand side by side. `size`: 1 / its width and height, and the slices less one.
vec3 LookUp(sampler2D strip, vec3 color, vec3 size)
{
    color = clamp(color, 0, 1);
    float slice = color.z * size.z, below = floor(slice);
    vec2 at = (color.xy * size.z + 0.5) * size.xy + vec2(below * size.y, 0);
    return mix(texture(strip, at).rgb, texture(strip, at + vec2(size.y, 0)).rgb, slice - below);
}

/// How much snow lies on what faces `up`, while _RAINMAP. Some sticks to walls and hedges.
float SnowOn(vec3 up)
{
    return _RainSnowParams.y * _RainSnowParams.w * smoothstep(-0.3, 0.7, up.y);
}

/// What stands in the open while _RAINMAP: wet, or under snow.
vec3 Weathered(vec3 color, vec3 up)
{
    return mix(color * (1 - _RainSnowParams.z * _RainSnowParams.x * max(up.y, 0)), vec3(0.93, 0.99, 1.08), SnowOn(up));
}

/// The sun's or the moon's light that moving water throws on what faces `up` below it, while there is a picture of it.
vec3 Caustics(sampler2D picture, vec3 place, vec3 up, float sunlit)
{
    vec3 ownWay = vec3(_CausticsGlobalParams1.w, _CausticsGlobalParams2.w, _CausticsGlobalParams3.w);
    vec3 toLight = mix(ownWay, ToSun.xyz, _CausticsGlobalParams2.x);
    vec2 at = place.xz - toLight.xz / max(toLight.y, 0.1) * place.y;
    float reach = clamp(1 - distance(place, CameraPlace.xyz) / max(_CausticsGlobalParams1.z, 1), 0, 1);
    float bright = texture(picture, at * _CausticsGlobalParams1.x * 0.2).r * _CausticsGlobalParams1.y;
    bright *= pow(reach, max(_CausticsGlobalParams2.y, 0.1)) * mix(1, sunlit, _CausticsGlobalParams2.z);
    return _CausticsGlobalParams3.rgb * min(SunColor.rgb, 1) * bright * max(dot(up, toLight), 0);
}

/// The colour and the strength of the fog before a place. The darkness that scripts bring is black fog.
vec4 FogAt(vec3 place, float darkness)
{
    vec3 way = place - CameraPlace.xyz;
    float distance = length(way);
    float high = clamp(_FogInfo2.x - place.y * _FogInfo2.y, 0, 1);
    float toSun = max(dot(way / max(distance, 0.001), ToSun.xyz), 0), dense = mix(1, _FogInfo3.z / 1.5, toSun * toSun);
    float layer = pow(high, 24 / max(-_FogInfo.w, 3));
    float strength = 1 - exp2(-max(distance - _FogInfo.x, 0) * _FogInfo.y * (_FogInfo.z + layer * 0.1) * 0.1 * dense);
    vec3 color = mix(_FogColor2.rgb, _FogColor1.rgb, clamp(high * _FogInfo2.w - _FogInfo2.z, 0, 1));
    color = mix(color, _FogColor3.rgb, toSun * toSun);
    float fog = min(strength, _FogInfo3.w) * (1 - darkness), both = fog + darkness;
    return vec4(ToPicture(color) * fog / max(both, 0.0001), both);
}

vec4 FogAt(vec3 place)
{
    return FogAt(place, _DarkWorldScale.x);
}

/// What is seen of a colour behind that fog.
vec3 InFog(vec3 color, vec4 fog)
{
    color = mix(color, fog.rgb, fog.a);
    return mix(color, vec3(dot(color, vec3(0.2126, 0.7152, 0.0722)) * _FogInfo4.y), _FogInfo4.x * fog.a);
}

/// The same before the sky and what stands in it. It lies low: the steeper one looks, the less of it is in the way.
vec4 FogInSky(vec3 way)
{
    float height = 80 * _FogInfo3.x / (1 + 3 * _FogInfo3.y);
    return FogAt(CameraPlace.xyz + way * clamp(height / max(way.y, 0.001), 0, 1), _DarkWorldScale.y);
}

/// How many metres ahead of the camera something is, by its depth in a picture.
float AheadAt(float depth)
{
    return 1 / (depth * Depths.x + Depths.y);
}

/// From the camera to what a picture shows there.
vec3 WayTo(vec2 uv, float depth)
{
    return (Sight.xyz + SightRight.xyz * uv.x + SightUp.xyz * uv.y) * AheadAt(depth);
}

/// From the camera to what the nearest texel of a depth picture shows: that isn't quite where `uv` lies.
vec3 WayAt(sampler2D depths, vec2 uv)
{
    vec2 size = vec2(textureSize(depths, 0)), middle = (floor(uv * size) + 0.5) / size;
    return WayTo(middle, texture(depths, middle).r);
}

/// What a level surface at that height mirrors there, as far as the picture of the scene itself shows it. Alpha is 0 where it doesn't.
vec4 Mirrored(sampler2D scene, sampler2D depths, vec2 uv, float height)
{
    const int Steps = 24;
    vec3 sight = WayTo(uv, 1) / AheadAt(1);                             // what the camera sees there, a metre ahead of it
    float below = height - CameraPlace.y, toSurface = below / sight.y;  // metres, the latter ahead
    vec4 afar = ToClip * (ToView * vec4(sight.x, -sight.y, sight.z, 0));
    if (toSurface <= 0 || toSurface > AheadAt(texture(depths, uv).r) * 1.1 || afar.w < 0.01) return vec4(0);

    // What comes to the surface from afar crosses the picture in a straight line. The first thing on it is what one sees.
    vec2 end = afar.xy / afar.w * 0.5 + 0.5;
    float last = toSurface, sky = AheadAt(1) * 0.999;
    for (int i = 1; i <= Steps; ++i) {
        float part = float(i) / float(Steps);
        vec2 at = mix(uv, end, part), toEdge = min(at, 1 - at);
        if (min(toEdge.x, toEdge.y) <= 0) break;
        float depth = texture(depths, at).r, ahead = min(toSurface / max(1 - part, 0.0001), sky), seen = AheadAt(depth);
        bool isAbove = WayTo(at, depth).y > below + 0.05 + seen * 0.005;
        if (isAbove && seen <= ahead && seen > last * 0.9) return vec4(texture(scene, at).rgb, clamp(toEdge.y * 10, 0, 1));
        last = ahead;
    }
    return vec4(0);
}

/// The height of a wave, from -1 to 1. Crests are in red and green, troughs in blue and alpha, the latter of each for what is finer.
float WaveHeight(sampler2D waves, vec2 uv)
{
    return dot(texture(waves, uv), vec4(1, 1.0 / 255, -1, -1.0 / 255));
}

uniform sampler2D _WaveTex;

/// How steep the waves are there that the player makes as he swims. Without the picture of waves.glsl, rings go with him.
vec2 WavesOfSwimmer(vec3 place)
{
#ifdef HAS_WaveTex
    vec2 at = (place.xz - _SwimWaveSampleParams.xy) / _SwimWaveSampleParams.z + 0.5, texel = vec2(1.0 / 128, 0);
    float here = WaveHeight(_WaveTex, at);  // at the picture's edge, and so beyond it, they are level
    return vec2(here - WaveHeight(_WaveTex, at + texel), here - WaveHeight(_WaveTex, at + texel.yx)) * 12;
#else
    vec2 way = place.xz - _PlayerPos.xz;
    float far = length(way), deep = place.y - _PlayerPos.y;
    return deep < -0.02 || deep > 2 ? vec2(0) : way / max(far, 0.1) * sin(far * 9 - Clock.x * 8) * _PlayerPos.w * 4 * exp(-far);
#endif
}

/// The same of the rings round drops of rain, while _RAINMAP. Each cell of a grid has one after the other. Further off they are too
/// small to be seen.
vec2 WavesOfRain(vec3 place)
{
    vec2 at = place.xz * 1.6;
    float chance = fract(sin(dot(floor(at), vec2(127.1, 311.7))) * 43758.5453), age = fract(Clock.x * 1.3 + chance);
    vec2 way = fract(at) - 0.5 - (fract(chance * vec2(7, 13)) - 0.5) * 0.3;
    float far = length(way), toRing = far - age * 0.4, seen = clamp(2 - distance(place, CameraPlace.xyz) * 0.1, 0, 1);
    return way / max(far, 0.01) * sin(toRing * 40) * smoothstep(0.12, 0, abs(toRing)) * (1 - age) * seen * _RainRippleStrength;
}

/// How far what the picture shows there has moved across it since the last frame: by itself, or else by the camera's own motion.
vec2 MotionAt(sampler2D moving, sampler2D depth, mat4 worldToLastClip, vec2 uv)
{
    vec4 own = texture(moving, uv);
    vec4 last = worldToLastClip * vec4(CameraPlace.xyz + WayTo(uv, texture(depth, uv).r), 1);
    if (own.a > 0) return own.xy;
    return last.w > 0 ? uv - (last.xy / last.w * 0.5 + 0.5) : vec2(0);
}

/// What lies in a direction, in the panorama that a cube map is here. It has the colours of light, and may turn (once by 1).
vec3 Surroundings(sampler2D panorama, vec3 to, float turn)
{
    vec3 way = normalize(to);
    vec2 at = vec2(atan(way.x, way.z) * 0.15915 + 0.5 + turn, asin(way.y) * 0.31831 + 0.5);
    return ToPicture(textureLod(panorama, at, 0).rgb);
}

/// A light that wanders over a body. `params`: its strength and speed; `params1`: its strength once more.
vec3 Wandering(sampler2D panorama, vec3 fromEye, vec3 up, vec4 color, vec4 params, vec4 params1)
{
    return Surroundings(panorama, reflect(fromEye, up), Clock.x * params.y * 0.1) * color.rgb * params.x * params1.x * 0.3;
}

/// Which strand of hair this is, as a number from 0 to 1: people dye those between two numbers.
float Strand(vec2 uv)
{
    return fract(floor(uv.x * 24) * 0.618);
}

/// Whether a panel's mask cuts away what is there. `mask`: left, bottom, right, top; nothing without one.
bool IsCutAway(vec4 mask, vec2 place)
{
    return mask.z > mask.x && (any(lessThan(place, mask.xy)) || any(greaterThan(place, mask.zw)));
}

/// What a character's surface leaves in the picture.
vec4 Shown(vec4 color)
{
    return _OutputAlpha > 0 ? color.aaaa : color;
}

/// How much of the sun reaches a place in the picture of its shadows. Beyond that picture everything is lit.
float Sunlit(sampler2DShadow shadows, vec3 place)
{
    vec3 away = abs(place - 0.5);
    float edge = clamp((max(away.x, max(away.y, away.z)) - 0.45) * 20, 0, 1);
    if (edge == 1) return 1.0;
    // No two in one row, else a thin shadow falls apart between them; and even over the holes in that of whoever fades.
    mat2 slanted = mat2(1, -0.5, 0, 1);
    vec2 texel = 1 / vec2(textureSize(shadows, 0));
    float light = 0;  // the mean of several places: else the edge shows the picture's pixels as teeth
    for (int i = 0; i < 4; ++i) light += textureLod(shadows, place + vec3(slanted * (vec2(i & 1, i >> 1) - 0.5) * texel, -0.0004), 0);
    return 1 - (1 - light / 4) * (1 - edge) * ToSun.w;
}

/// The same for the shadows of scenery that is drawn only now and then, in a picture of depths.
float SunlitPastScenery(sampler2D depths, vec3 place)
{
    if (!IsShaded) return 1.0;
    bool isIn = false;
    mat4 toPicture = mat4(1);
    float bias = 0;
    for (int part = 3; part >= 0; --part) {  // no early end: so each index is known as the program is compiled
        vec3 away = place - _StaticShadowSplitSpheres[part].xyz;
        if (dot(away, away) < _StaticShadowSplitSpheres[part].w)
            toPicture = _WorldToStaticShadow[part], bias = _StaticShadowBias[part], isIn = true;
    }
    if (!isIn) return 1.0;
    vec2 texel = 1 / vec2(textureSize(depths, 0));
    float wide = max(_StaticShadowSoftness / texel.x / 3, 1);  // a soft edge goes over three larger pixels
    int across = wide > 1 ? 4 : 2;
    texel *= wide;
    vec3 at = (toPicture * vec4(place, 1)).xyz, right = transpose(toPicture)[0].xyz, deep = transpose(toPicture)[2].xyz;
    float slack = length(deep) / length(right) * texel.x * float(across) * 0.75 + bias, light = 0;  // as deep as they are wide
    vec2 spot = at.xy / texel - 0.5, past = fract(spot);  // between pixels, of which the nearer count more
    for (int i = 0; i < across * across; ++i) {
        vec2 corner = vec2(i % across, i / across) - float(across / 2 - 1);
        vec2 weight = clamp(float(across) / 2 - abs(corner - past), 0, 1) / float(across - 1);
        light += weight.x * weight.y * step(at.z - slack, textureLod(depths, (floor(spot) + corner + 0.5) * texel, 0).r);
    }
    return 1 - (1 - light) * ToSun.w;
}

#ifdef HAS_CustomShadowTex
uniform sampler2D _CustomShadowTex;

/// The same past somebody's own hair and arms, in a picture of depths that is drawn for him alone while he is seen from near.
float SunlitOnSelf(vec3 place, mat4 toPicture, float bias)
{
    vec3 at = (toPicture * vec4(place, 1)).xyz;
    if (at != clamp(at, 0, 1)) return 1.0;
    vec2 texel = 1 / vec2(textureSize(_CustomShadowTex, 0));
    float light = 0;
    for (int i = 0; i < 16; ++i)
        light += step(at.z - bias, textureLod(_CustomShadowTex, at.xy + (vec2(i & 3, i >> 2) - 1.5) * texel, 0).r) / 16;
    return 1 - (1 - light) * ToSun.w;
}
#endif

#ifdef HAS_SunShadowTex
uniform sampler2DShadow _SunShadowTex;
#endif
uniform sampler2D _StaticShadowTex;

/// How much of the sun reaches a place past people and scenery. `shadow`: see `InSunShadow`.
float SunlitAt(vec3 place, vec3 shadow)
{
    float sunlit = 1;
#ifdef HAS_SunShadowTex
    sunlit = Sunlit(_SunShadowTex, shadow);
#endif
#ifdef HAS_StaticShadowTex
    sunlit = min(sunlit, SunlitPastScenery(_StaticShadowTex, place));
#endif
    return sunlit;
}

uniform sampler2D _TopViewTex;

/// By how many metres something lies above a place.
float UnderRoof(vec3 place)
{
    vec2 fromAbove = (place.xz - _TopViewAreaParams.xz) / _TopViewAreaParams.w;
    float depth = textureLod(_TopViewTex, fromAbove, 0).r;  // 1 where there is none
    return depth < 1 ? _TopViewAreaParams.y - depth * _TopViewRSParams.w - place.y : -1;
}

/// Whether rain and snow reach a place. Where the ground is soft, the picture of roofs has steps.
bool InTheOpen(vec3 place)
{
    return _TopViewOn == 0 || UnderRoof(place) < 1;
}

#ifdef FRAGMENT
#ifdef HAS_FilterColor
in float grey;
#endif

vec3 Greyed(vec3 shown)
{
#ifdef HAS_FilterColor
    shown = mix(shown, vec3(dot(shown, vec3(0.3, 0.59, 0.11))), grey);
#endif
    return shown;
}

/// The picture that is drawn, at this pixel. Where each has one of its own, nothing needs to be blended.
vec4 InputHere(sampler2D picture, vec2 uv)
{
#ifdef EACH_PIXEL
    return texelFetch(picture, ivec2(gl_FragCoord.xy), 0);
#else
    return texture(picture, uv);
#endif
}

/// The mean of what lies round a place, so many quarters of a pixel away from it.
vec4 Softened(sampler2D picture, vec2 uv, float quarters)
{
    vec2 step = 0.25 * quarters * FullSize.zw, other = vec2(step.x, -step.y);
    return 0.25 * (texture(picture, uv + step) + texture(picture, uv - step) + texture(picture, uv + other) + texture(picture, uv - other));
}

/// How much fog there can be at most before this pixel. Across a large triangle that of its corners would lie before the camera.
float MostFog()
{
    return _DarkWorldScale.x + max(1.5 / gl_FragCoord.w - _FogInfo.x, 0) * (_FogInfo.y * (_FogInfo.z + 0.1) * 0.07);
}

/// A number from 0 to 1 for this pixel: whoever draws those below 0.3 draws three in ten, without stripes.
float Grid()
{
    return fract(52.98 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
}

/// One of so many places on a disc. Five by five pixels have others each, and a soft picture of that size joins them all.
vec2 OnDisc(int i, int count)
{
    ivec2 pixel = ivec2(gl_FragCoord.xy) % 5;
    float place = float(25 * i + 5 * pixel.x + pixel.y), angle = place * 2.39996;
    return vec2(cos(angle), sin(angle)) * sqrt((place + 0.5) / float(25 * count));
}

uniform sampler2D _UFX_Tex, _UFX_Mask, _UFX_Ramp, _BurnDissolveTex, _BurnRamp;

/// Leaves out what has burned away, and returns how hot the rest is there. `params`: from where to where in the pattern it burns.
float Burning(vec2 uv, vec4 params)
{
    float pattern = texture(_BurnDissolveTex, uv).r;
    if (pattern < params.x || params.x >= 1) discard;
    return clamp(1 - (pattern - params.x) / max(params.y - params.x, 0.001), 0, 1);
}

/// How much of a rim there is. `clip`: how far it reaches inwards.
float Rim(float outwards, float clip, float contrast)
{
    return min(pow(max(1 - (1 - outwards) / max(clip, 0.01), 0), 2 * max(contrast, 0.01)) * 1.5, 1);
}

/// What skills and scripts lay over skin, hair and clothes: frost and the like, a glowing rim (the clip and the contrast of its
/// colour and of its light; y: its breath, w: how far it has faded in), and the burning edge of what dissolves. `tilings`: of the overlay's picture, and of its mask.
vec3 Bewitched(vec3 color, vec2 uv, vec3 fromEye, vec3 up, vec4 overlay, vec4 tilings, vec4 rim, vec4 light, vec4 rimShape,
               vec4 rimParams, vec4 burnt, float edge)
{
#ifdef HAS_UNIVERSAL_FX_ON
    float pattern = texture(_UFX_Tex, uv * tilings.xy).r;
    vec3 laid = overlay.rgb * texture(_UFX_Ramp, vec2(pattern, 0.5)).rgb;
    color = mix(color, laid, overlay.a * pattern * texture(_UFX_Mask, uv * tilings.zw).r);
#endif
#ifdef HAS_RIMEFFECT_ON
    float outwards = 1 - abs(dot(normalize(fromEye), up));
    float strength = clamp(rimParams.y * rimParams.w, 0, 1);
    color = mix(color, rim.rgb, Rim(outwards, rimShape.x, rimShape.y) * strength * rim.a);
    color += light.rgb * light.a * Rim(outwards, rimShape.z, rimShape.w) * strength * 0.3;
#endif
#ifdef HAS_BURNEFFECT_ON
    float heat = Burning(uv, burnt);
    color = mix(color, texture(_BurnRamp, vec2(heat, 0.5)).rgb, clamp(heat * edge, 0, 1));
#endif
    return color;
}

/// Leaves out pixels of what is fading. What comes fills the gaps of what gives way to it. Most pixels go early: a tree before the
/// player, which fades to a third, keeps one in nine and hides little.
void ThinOut()
{
#ifdef FADES
    float last = sqrt(Grid());
    if (Fade < 0 ? last < 1 + Fade : last >= Fade) discard;
#endif
}
#endif

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tangent;
layout(location = 3) in vec4 color;
layout(location = 4) in vec4 uv0;
layout(location = 5) in vec4 uv1;
layout(location = 6) in vec4 uv2;
layout(location = 7) in vec4 uv3;

layout(location = 8) in vec3 outwards;  // to a hull a metre around the mesh, which has no gaps; only without SKIN

/// White on a crowd's mesh, which has the weights of its bones there, and -0.1 for each that is missing.
vec4 VertexColor()
{
    return color.a < 0 ? vec4(1) : color;
}

#ifdef SKIN
layout(location = 9) in vec4 boneWeights;
layout(location = 10) in ivec4 bones;
layout(std140) uniform Bones {
    vec4 BoneRows[3 * MAX_BONES];
};

mat4 FromRows(vec4 x, vec4 y, vec4 z)
{
    return transpose(mat4(x, y, z, vec4(0, 0, 0, 1)));
}

mat4 BoneToWorld(int bone)
{
    return FromRows(BoneRows[3 * bone], BoneRows[3 * bone + 1], BoneRows[3 * bone + 2]);
}

mat4 ModelToWorld()
{
    return BoneToWorld(bones.x) * boneWeights.x + BoneToWorld(bones.y) * boneWeights.y + BoneToWorld(bones.z) * boneWeights.z +
           BoneToWorld(bones.w) * boneWeights.w;
}
#else
mat4 ModelToWorld()
{
    return ToWorld[gl_InstanceID];
}
#endif

/// A metre out of the mesh.
vec3 WayOut(mat4 toWorld)
{
#ifdef SKIN
    return normalize(mat3(toWorld) * normal);
#else
    return mat3(normalize(toWorld[0].xyz), normalize(toWorld[1].xyz), normalize(toWorld[2].xyz)) * outwards;
#endif
}

/// The place in the picture of baked light. A mesh without places of their own for it has there what it has in its picture.
vec2 LightmapUv()
{
    return UvPart.xy + (uv1.w == 1 ? uv0.xy : uv1.xy) * UvPart.zw;
}

/// The place in the picture of the sun's shadows that says whether this one is lit. What no shadow falls on is beyond it.
vec3 InSunShadow(vec3 place)
{
    return IsShaded ? (_SunShadowMatrix * vec4(place, 1)).xyz : vec3(2);
}

vec2 PictureUv()
{
    return UvPart.xy + uv0.xy * UvPart.zw;
}

/// Where a corner of the interface lies for `IsCutAway`. `toMask`: from the mesh, or nothing while the mask has the world's units.
vec2 PlaceInMask(mat4 toMask, vec4 corner)
{
    return ((toMask[3][3] > 0 ? toMask : ModelToWorld()) * corner).xy;
}

#ifdef HAS_FilterColor
out float grey;
#endif

/// The colour of a picture in the interface. Where its material has a "_FilterColor", full green and blue say that its red is how
/// much of its colours is left. `Greyed` takes the rest away.
vec4 Tint()
{
#ifdef HAS_FilterColor
    grey = color.g == 1 && color.b == 1 ? 1 - color.r : 0;
    if (grey > 0) return vec4(1, color.gba);
#endif
    return color;
}
#endif

#ifdef FILLS_AREA
#ifdef VERTEX
out vec2 uv;

void main()
{
    gl_Position = WorldToClip * (ToWorld[0] * vec4(position, 1));
    uv = PictureUv();
}
#else
in vec2 uv;
layout(location = 0) out vec4 result;
#endif
#endif
