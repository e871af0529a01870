// A ghost: pale, and clearest where one looks past its edge.
//! draws Velmara Shaders/Character/CharacterPhantom
//! unset _MainTex white
//! unset _Color 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color, _MainTex_ST;
    float _UseAlpha;  // 1: what its picture leaves out isn't there
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec3 facing, fromEye;
out vec2 uv;
out vec4 fog;

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    gl_Position = WorldToClip * world;
    facing = mat3(toWorld) * normal;
    fromEye = world.xyz - CameraPlace.xyz;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    fog = FogAt(world.xyz);
}
#else
in vec3 facing, fromEye;
in vec2 uv;
in vec4 fog;
out vec4 result;

void main()
{
    ThinOut();
    vec4 picture = texture(_MainTex, uv);
    vec3 up = normalize(facing);
    float outwards = 1 - abs(dot(normalize(fromEye), up));
    vec3 pale = mix(vec3(0.8, 0.9, 1), vec3(dot(picture.rgb, vec3(0.333))), 0.3) * _Color.rgb;
    vec3 color = Lit(pale, AmbientOnPeople(up) + SunColor.rgb * 0.4 + 0.1);
    float there = _Color.a * mix(0.35, 1, outwards) * (_UseAlpha > 0 ? picture.a : 1);
    result = Shown(vec4(InFog(color, fog), there));
}
#endif
