// A ground with four layers, of which _Control says how much of each lies where. Their pictures may be changed while it is seen.
//! fits _Control _Splat0 _Splat1 _Splat2 _Splat3
//! when _SunShadowTex
//! when _StaticShadowTex
//! when _RAINMAP
//! when _CausticsTex
//! unset _CausticsTex black
//! unset _StencilOp 2
//! unset _Splat0 white
//! unset _Splat1 white
//! unset _Splat2 white
//! unset _Splat3 white

layout(std140) uniform Values {
    vec4 _Splat0_ST, _Splat1_ST, _Splat2_ST, _Splat3_ST;
};
#ifdef HAS_SunShadowTex
uniform sampler2DShadow _SunShadowTex;
#endif
uniform sampler2D _Control, _Splat0, _Splat1, _Splat2, _Splat3, _CausticsTex, _StaticShadowTex;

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
    vec4 parts = texture(_Control, uv);
    vec3 color = Layer(_Splat0, _Splat0_ST, parts.r) + Layer(_Splat1, _Splat1_ST, parts.g) +
                 Layer(_Splat2, _Splat2_ST, parts.b) + Layer(_Splat3, _Splat3_ST, parts.a);
    vec3 facing = normalize(up);
    float sunlit = 1;
#ifdef HAS_SunShadowTex
    sunlit = Sunlit(_SunShadowTex, shadow);
#endif
#ifdef HAS_StaticShadowTex
    sunlit = min(sunlit, SunlitPastScenery(_StaticShadowTex, place + facing * 0.12));
#endif
#ifdef HAS_RAINMAP
    color = Weathered(color, facing);
#endif
    vec3 light = Ambient(facing) + SunColor.rgb * max(dot(facing, ToSun.xyz), 0) * sunlit + LampLight(place, facing);
#ifdef HAS_CausticsTex
    light += Caustics(_CausticsTex, place, facing) * sunlit;
#endif
    result = vec4(mix(Lit(color, light), fog.rgb, fog.a), 1);
}
#endif
