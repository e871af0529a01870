// Solid things in the light of the sun and the sky: scenery, people and what they wear.
#pragma draws Standard
#pragma draws Velmara Shaders/SceneProp/*
#pragma draws Mobile/Velmara Shaders/SceneProp/*
#pragma draws Low/Velmara Shaders/SceneProp/*
#pragma draws Velmara Shaders/Character/*
#pragma draws SimpleGPUSkinning/Character/*
#pragma unset _Color 1 1 1 1
#pragma unset _MainColor 1 1 1 1
#pragma unset _Alpha 1
#pragma unset _MainTex white

values {
    vec4 _Color, _MainColor, _MainTex_ST;
    vec4 _HighlightColor;
    float _Alpha;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec3 place, facing;
out vec2 uv;

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    gl_Position = WorldToClip * world;
    place = world.xyz;
    facing = mat3(toWorld) * normal;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
}
#else
in vec3 place, facing;
in vec2 uv;
out vec4 result;

void main()
{
    vec4 base = texture(_MainTex, uv) * _Color * _MainColor;
    vec3 up = normalize(facing);
    vec3 ambient = up.y > 0 ? mix(SideLight.rgb, SkyLight.rgb, up.y) : mix(SideLight.rgb, GroundLight.rgb, -up.y);
    vec3 light = ambient + SunColor.rgb * max(dot(up, ToSun.xyz), 0);
    result = vec4(base.rgb * light + _HighlightColor.rgb * _HighlightColor.a, base.a * _Alpha);
}
#endif
