// Where a brush will change the ground of a home.
//! draws Hidden/Home/Terrain/BrushPreview
//! unset _BrushTex black
//! unset _Heightmap black

layout(std140) uniform Values {
    vec4 _GridSize;                    // metres between two points of the ground
    vec4 _ObjectPos_Offset;            // of the first one
    vec4 _ObjectPos_HeightMapSample;   // y: metres for a height of 1
    vec4 _HeightmapUV_PCPixelsX, _HeightmapUV_PCPixelsY, _HeightmapUV_Offset;  // from points to the picture of heights,
    vec4 _BrushUV_PCPixelsX, _BrushUV_PCPixelsY, _BrushUV_Offset;              // and to that of the brush
    vec4 _TerrainObjectToWorldOffset;
};
uniform sampler2D _BrushTex, _Heightmap;

#ifdef VERTEX
out vec2 uv;

void main()
{
    vec2 point = position.xz / _GridSize.xy;
    float height = textureLod(_Heightmap, _HeightmapUV_Offset.xy + _HeightmapUV_PCPixelsX.xy * point.x + _HeightmapUV_PCPixelsY.xy * point.y, 0).r;
    vec3 place = _ObjectPos_Offset.xyz + vec3(position.x, height * _ObjectPos_HeightMapSample.y + 0.1, position.z);
    place += _TerrainObjectToWorldOffset.xyz;
    gl_Position = WorldToClip * vec4(place, 1);
    uv = _BrushUV_Offset.xy + _BrushUV_PCPixelsX.xy * point.x + _BrushUV_PCPixelsY.xy * point.y;
}
#else
in vec2 uv;
out vec4 result;

void main()
{
    if (any(lessThan(uv, vec2(0))) || any(greaterThan(uv, vec2(1)))) discard;
    result = vec4(0.3, 0.7, 1, texture(_BrushTex, uv).r * 0.6);
}
#endif
