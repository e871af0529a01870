// An icon on the minimap: a unit square whose uv0.x names the slots of its place and of its turn, as (place * 100 + turn) * 10.
//! draws UI/MiniMapIcon
//! when _FilterColor
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlendAlpha 1

layout(std140) uniform Values {
    mat4 _CanvasToWorld;
    vec4 _RendererColor;
    vec4 QuadUvArray[40];       // of sprites: left, bottom, right, top
    vec4 QuadSizeArray[10];     // of sprites: width * 1000 + height
    vec4 ItemPosArray[120];     // the middle, less the map's offset
    vec4 ItemRotArray[10];      // (cosine + 1) * 500 before the point, (sine + 1) / 3 behind it
    vec4 ItemUvIndexArray[30];  // the sprites of two icons: the first + 100 * the second; 0 is hidden
    float MapOffsetX, MapOffsetY;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;
out vec4 tint;

void main()
{
    int code = int(uv0.x) / 10, item = code / 100, turn = code % 100;
    vec2 corner = vec2(int(uv0.x) % 10, uv0.y);

    int pair = int(ItemUvIndexArray[item / 8][item / 2 % 4] + 0.5), sprite = item % 2 == 0 ? pair % 100 : pair / 100;
    float widthAndHeight = QuadSizeArray[sprite / 4][sprite % 4], rotation = ItemRotArray[turn / 4][turn % 4];
    vec2 size = vec2(floor(widthAndHeight / 1000), mod(widthAndHeight, 1000));
    vec2 direction = vec2(floor(rotation) / 500 - 1, fract(rotation) * 3 - 1);
    vec2 offset = (corner - 0.5) * size;
    vec2 place = vec2(ItemPosArray[item / 2][item % 2 * 2], ItemPosArray[item / 2][item % 2 * 2 + 1]) + vec2(MapOffsetX, MapOffsetY);
    place += vec2(offset.x * direction.x - offset.y * direction.y, offset.x * direction.y + offset.y * direction.x);

    gl_Position = sprite == 0 ? vec4(2, 2, 2, 1) : WorldToClip * (_CanvasToWorld * vec4(place, 0, 1));
    uv = mix(QuadUvArray[sprite].xy, QuadUvArray[sprite].zw, corner);
    tint = Tint() * _RendererColor;
}
#else
in vec2 uv;
in vec4 tint;
out vec4 result;

void main()
{
    result = texture(_MainTex, uv) * tint;
    result.rgb = Greyed(result.rgb);
}
#endif
