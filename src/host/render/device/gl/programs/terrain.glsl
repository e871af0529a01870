// The ground of a terrain: up to eight layers, as their weights say. The first four may have bumps. Other grounds have four, which
// may be changed while they are seen.
//! draws Hidden/TerrainEngine/Surface
//! fits _Control _Splat0 _Splat1 _Splat2 _Splat3
//! when _Splat0
//! when _Control
//! when _SunShadowTex
//! when _StaticShadowTex
//! when _HasBumps
//! when _RAINMAP
//! when _CausticsTex
//! when _VLightmapTex
//! unset _CausticsTex black
//! unset _StencilOp 2
//! unset _LayerCount 4
//! unset _Bumps0 bump
//! unset _Bumps1 bump
//! unset _Bumps2 bump
//! unset _Bumps3 bump

#ifdef HAS_Splat0  // their names for the same
#define _Weights0 _Control
#define _Layer0 _Splat0
#define _Layer1 _Splat1
#define _Layer2 _Splat2
#define _Layer3 _Splat3
#define _LayerTiling0 _Splat0_ST
#define _LayerTiling1 _Splat1_ST
#define _LayerTiling2 _Splat2_ST
#define _LayerTiling3 _Splat3_ST
#endif

layout(std140) uniform Values {
    vec4 _LayerTiling0, _LayerTiling1, _LayerTiling2, _LayerTiling3, _LayerTiling4, _LayerTiling5, _LayerTiling6, _LayerTiling7;
    float _LayerCount;
};
uniform sampler2D _Weights0, _Weights1, _Layer0, _Layer1, _Layer2, _Layer3, _Layer4, _Layer5, _Layer6, _Layer7;
uniform sampler2D _Bumps0, _Bumps1, _Bumps2, _Bumps3, _CausticsTex;

#ifdef VERTEX
out vec2 uv;
out vec3 shadow, up, place;
out vec4 fog;

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    gl_Position = WorldToClip * world;
    uv = uv0.xy;
    up = mat3(toWorld) * normal;
    place = world.xyz;
    shadow = InSunShadow(world.xyz + normalize(up) * 0.12);
    fog = FogAt(world.xyz);
}
#else
in vec2 uv;
in vec3 shadow, up, place;
in vec4 fog;
out vec4 result;

vec3 Layer(sampler2D picture, vec4 tiling, float weight)
{
    return texture(picture, uv * tiling.xy + tiling.zw).rgb * weight;
}

void main()
{
#if defined(HAS_Splat0) && !defined(HAS_Control)
    vec4 first = vec4(1, 0, 0, 0);
#else
    vec4 first = _LayerCount > 0 ? texture(_Weights0, uv) : vec4(1, 0, 0, 0);
#endif
    vec3 color = Layer(_Layer0, _LayerTiling0, first.x) + Layer(_Layer1, _LayerTiling1, first.y) +
                 Layer(_Layer2, _LayerTiling2, first.z) + Layer(_Layer3, _LayerTiling3, first.w);
    if (_LayerCount > 4) {
        vec4 rest = texture(_Weights1, uv);
        color += Layer(_Layer4, _LayerTiling4, rest.x) + Layer(_Layer5, _LayerTiling5, rest.y) +
                 Layer(_Layer6, _LayerTiling6, rest.z) + Layer(_Layer7, _LayerTiling7, rest.w);
    }
    vec3 facing = normalize(up);
#ifdef HAS_HasBumps
    vec3 bumps = Layer(_Bumps0, _LayerTiling0, first.x) + Layer(_Bumps1, _LayerTiling1, first.y) +
                 Layer(_Bumps2, _LayerTiling2, first.z) + Layer(_Bumps3, _LayerTiling3, first.w);
    vec2 lean = bumps.xy * 2 - dot(first, vec4(1));
    facing = normalize(facing + vec3(lean.x, 0, lean.y));
#endif
    float sunlit = SunlitAt(place + facing * 0.12, shadow);
#if defined(HAS_RAINMAP) && defined(HAS_HasBumps)
    color = Weathered(color, facing);
#elif defined(HAS_RAINMAP)
    if (InTheOpen(place)) color = Weathered(color, facing);
#endif
    vec3 light = Ambient(facing) + LampLight(place, facing);
#ifndef HAS_HasBumps  // with bumps, sixteen pictures are read already
#ifdef HAS_VLightmapTex
    vec4 bakedHere = Baked(place);
    sunlit *= 1 - bakedHere.a;
    light += bakedHere.rgb;
#endif
#ifdef HAS_CausticsTex
    light += Caustics(_CausticsTex, place, facing, sunlit);
#endif
#endif
    light += SunColor.rgb * max(dot(facing, ToSun.xyz), 0) * sunlit;
    result = vec4(InFog(Lit(color, light), fog), 1);
}
#endif
