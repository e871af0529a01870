// Leaves and grass: cut out of their picture, seen from both sides, and moved by the wind.
//! draws Velmara Shaders/Tree/*
//! draws Mobile/Velmara Shaders/Tree/*
//! fits _Cutoff _LODFade
//! when _SunShadowTex
//! when _StaticShadowTex
//! when _RAINMAP
//! when _ForceFieldPositionForceOnLeaf
//! when _InFlowmapArea
//! when _Shadow
//! unset _Shadow 1
//! unset _Color 1 1 1 1
//! unset _FoliageColorScale 1 1 1 0.8
//! unset _WaveForceWeather 1
//! unset _MainTex white
//! unset _FlowMapTex black
//! unset _StencilOp 2
//! unset _ST_WindVector 0 0 0 0.3

layout(std140) uniform Values {
    vec4 _Color, _MainTex_ST;
    vec4 _ST_WindVector;  // where to; w: how strong, 0.3 in a breeze
    vec4 _ForceFieldPositionForceOnLeaf;  // where the player stands, whom falling leaves avoid; w: how much
    vec4 _FoliageColorScale;              // w: how much light doesn't shine through
    float _WaveForceWeather;              // how much the wind moves grass
    float _Cutoff, _Uoffset, _Voffset;    // the latter choose a part of the picture
    float _NightScale;                    // from 0 by day to 1 at night
};
#ifdef HAS_Shadow
layout(std140) uniform Instances {
    vec4 _Shadow[MAX_MODELS];  // how much of the sun reaches a tree; of grass the baked tint, with light in the fractions
};
#endif
uniform sampler2D _MainTex, _FlowMapTex;

#ifdef VERTEX
out vec2 uv;
out vec3 light;
out vec4 fog;
out float open;  // to rain and snow

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    float height = max(position.y + 0.5, 0);  // a tuft's mesh lies below its origin
    float wind = _ST_WindVector.w / (_ST_WindVector.w + 0.7);  // grows ever more slowly
    vec2 sway = sin(Clock.x * vec2(1.7, 1.3) + world.xz * 0.5) * 0.17 * wind + _ST_WindVector.xz * 0.4 * wind * wind;
    vec4 baked = vec4(1);
#ifdef HAS_Shadow
    baked = _Shadow[gl_InstanceID];
#endif
    bool isGrass = baked.w > 1;
    world.xz += sway * min(height, 2) * (isGrass ? _WaveForceWeather : 1);
#ifdef HAS_ForceFieldPositionForceOnLeaf
    vec2 away = world.xz - _ForceFieldPositionForceOnLeaf.xz;
    world.xz += away * exp(-2 * dot(away, away)) * _ForceFieldPositionForceOnLeaf.w;
#endif
    gl_Position = WorldToClip * world;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw + vec2(_Uoffset, _Voffset);
    vec3 tint = VertexColor().rgb;  // many leaves have their colour there, others in their picture
    vec2 reached = vec2(baked.x, 1);  // by the sun, and by light from all sides
    if (isGrass) {
        tint *= floor(baked.rgb) / 32768;
        reached = (_NightScale >= 0.5 ? fract(baked.yw) : fract(baked.xz)) / 0.99;
        reached.y = max(reached.x, reached.y);
    }
    float sun = (1.2 - _FoliageColorScale.w + 0.4 * max(ToSun.y, 0)) * reached.x;  // it also shines through
    sun *= SunlitAt(world.xyz, InSunShadow(world.xyz + vec3(0, 0.1, 0)));
    float deep = 0.6 + 0.4 * clamp(height * 2, 0, 1);  // darker near the ground
    vec3 around = mix(SideLight.rgb, SkyLight.rgb, 0.7) * mix(0.8, 1, reached.y) + LampLight(world.xyz, vec3(0, 1, 0));
#ifdef HAS_InFlowmapArea
    vec2 onTrail = (_FlowmapCoverArea.xz - world.xz) / _FlowmapCoverArea.w;
    if (max(abs(onTrail.x), abs(onTrail.y)) < 0.5)
        around += vec3(0.3, 0.9, 1.2) * textureLod(_FlowMapTex, onTrail + 0.5, 0).r * _FlowmapTrailBrightness;
#endif
#ifdef HAS_RAINMAP
    open = InTheOpen(world.xyz) ? 1 : 0;
    float snow = SnowOn(vec3(0, 0.5, 0)) * open;
    tint = mix(tint, vec3(1), snow);
    deep = mix(deep, 1, 0.6 * snow);  // also the snow below is bright
#endif
    light = tint * Lit(vec3(deep), around + SunColor.rgb * sun);
    fog = FogAt(world.xyz);
}
#else
in vec2 uv;
in vec3 light;
in vec4 fog;
in float open;
out vec4 result;

void main()
{
    ThinOut();
    result = texture(_MainTex, uv) * _Color;
    if (result.a < _Cutoff) discard;
#ifdef HAS_RAINMAP
    result.rgb = mix(result.rgb, Weathered(result.rgb, vec3(0, 0.5, 0)), open);
#endif
    result.rgb = InFog(result.rgb * light, fog);
}
#endif
