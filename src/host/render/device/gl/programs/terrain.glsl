// The ground of a terrain: up to eight layers, as their weights say.
#pragma draws Hidden/TerrainEngine/Surface

values {
    vec4 _LayerTiling0, _LayerTiling1, _LayerTiling2, _LayerTiling3, _LayerTiling4, _LayerTiling5, _LayerTiling6, _LayerTiling7;
    float _LayerCount;
};
uniform sampler2D _Weights0, _Weights1, _Layer0, _Layer1, _Layer2, _Layer3, _Layer4, _Layer5, _Layer6, _Layer7;

#ifdef VERTEX
out vec2 uv;
out vec3 up;

void main()
{
    mat4 toWorld = ModelToWorld();
    gl_Position = WorldToClip * (toWorld * vec4(position, 1));
    uv = uv0.xy;
    up = mat3(toWorld) * normal;
}
#else
in vec2 uv;
in vec3 up;
out vec4 result;

vec3 Layer(sampler2D picture, vec4 tiling, float weight)
{
    return texture(picture, uv * tiling.xy + tiling.zw).rgb * weight;
}

void main()
{
    vec4 first = _LayerCount > 0 ? texture(_Weights0, uv) : vec4(1, 0, 0, 0);
    vec3 color = Layer(_Layer0, _LayerTiling0, first.x) + Layer(_Layer1, _LayerTiling1, first.y) +
                 Layer(_Layer2, _LayerTiling2, first.z) + Layer(_Layer3, _LayerTiling3, first.w);
    if (_LayerCount > 4) {
        vec4 rest = texture(_Weights1, uv);
        color += Layer(_Layer4, _LayerTiling4, rest.x) + Layer(_Layer5, _LayerTiling5, rest.y) +
                 Layer(_Layer6, _LayerTiling6, rest.z) + Layer(_Layer7, _LayerTiling7, rest.w);
    }
    vec3 facing = normalize(up);
    result = vec4(color * (mix(SideLight.rgb, SkyLight.rgb, facing.y) + SunColor.rgb * max(dot(facing, ToSun.xyz), 0)), 1);
}
#endif
