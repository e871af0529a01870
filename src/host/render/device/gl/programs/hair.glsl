// Hair and fur: soft edges, and a shine along the strands.
//! draws Velmara Shaders/Character/Hair/*
//! draws Velmara Shaders/Character/Fur*
//! draws Velmara Shaders/Character/Eyelash
//! draws Velmara Shaders/Character/Beard
//! fits _DyeColor0 _CustomCutoff _HatLine
//! when _RotationCubemapON
//! unset _RotationCubemapParams 1 1 0 0
//! unset _RotationCubemapParams1 1 1 1 1
//! unset _MainColor 1 1 1 1
//! unset _DyeColor0 1 1 1 1
//! unset _MainTex white

layout(std140) uniform Values {
    vec4 _MainColor, _DyeColor0, _MainTex_ST, _HighlightColor;
    vec4 _CubemapColor, _RotationCubemapParams, _RotationCubemapParams1;  // strength and speed of a light that wanders; once more
};
uniform sampler2D _MainTex, _RotationCubemap;

#ifdef VERTEX
out vec3 place, facing, tint;
out vec2 uv;

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    gl_Position = WorldToClip * world;
    place = world.xyz;
    tint = color.rgb;
    facing = mat3(toWorld) * normal;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
}
#else
in vec3 place, facing, tint;
in vec2 uv;
out vec4 result;

void main()
{
    vec4 base = texture(_MainTex, uv) * _MainColor * _DyeColor0;
    base.rgb *= tint;
    vec3 up = normalize(facing);
    vec3 between = normalize(normalize(CameraPlace.xyz - place) + ToSun.xyz);
    vec3 strand = normalize(cross(up, vec3(1, 0, 0)));
    float across = dot(strand, between);
    float shine = pow(sqrt(max(1 - across * across, 0)), 40) * max(dot(up, ToSun.xyz) + 0.3, 0);
    vec3 light = Ambient(up) * (1 + _CharacterAmbient.rgb) + SunColor.rgb * (0.3 + 0.7 * max(dot(up, ToSun.xyz), 0));
    vec3 color = Lit(base.rgb, light) + SunColor.rgb * shine * 0.15 + _HighlightColor.rgb * _HighlightColor.a;
#ifdef HAS_RotationCubemapON
    vec3 wandering = Surroundings(_RotationCubemap, reflect(place - CameraPlace.xyz, up), Clock.x * _RotationCubemapParams.y * 0.1);
    color += wandering * _CubemapColor.rgb * _RotationCubemapParams.x * _RotationCubemapParams1.x * 0.3;
#endif
    result = Shown(vec4(color, base.a));
}
#endif
