// The interface, texts and sprites: a picture in a colour, cut by masks.
//! draws UI/*
//! draws Sprites/Default
//! draws Velmara Shaders/UI/*
//! draws Hidden/UI/UIPainterCanvas
//! fits _Stencil _StencilComp _ColorMask
//! when _FilterColor
//! when _RollParams1
//! when _OutlineWidth
//! when _MaskPass
//! when _Wind
//! unset _MainTex white
//! unset _Color 1 1 1 1
//! unset _RendererColor 1 1 1 1
//! unset _Alpha 1
//! unset _DesignAlpha 1
//! unset _Brightness 1
//! unset _SrcBlendAlpha 1

layout(std140) uniform Values {
    vec4 _Color, _RendererColor, _MainTex_ST;
    vec4 _ClipRect;   // left, bottom, right, top; nothing without a mask
    mat4 _ClipSpace;  // from the mesh to its units; from the world without one
    vec4 _RollParams1;  // how wide and high its box is
    vec4 _RollParams2, _RollParams3;  // z and w: where on the canvas its lower edge begins and ends
    vec4 _OutlineColor;
    vec4 _MaskPass;  // which colour of the mask cuts a picture into the pieces of a puzzle
    vec4 _Rect, _Offset;  // where the cloth lies in its picture, and on the screen
    float _StencilOp, _OutlineWidth;
    float _Alpha, _Brightness;  // as an animation says
    float _DesignAlpha;         // as a panel says of its effects
    float _DisableClip;         // 1: the mask is an old one
    float _RollOffset;  // how far a long text has rolled to the left, in its own units
    float _Wind;  // how far it moves the lower edge of a cloth
};
uniform sampler2D _MainTex, _MaskTex;

#ifdef VERTEX
out vec2 uv, place;
out vec4 tint;
#ifdef HAS_RollParams1
out float alongBox;
#endif
#ifdef HAS_OutlineWidth
flat out vec4 glyph;  // its part of the picture, which is all of it for anything else
out vec2 onMesh;
#endif
#ifdef HAS_MaskPass
flat out vec2 piece;  // between which values of the mask it lies
out vec2 onMask;
#endif

void main()
{
    vec4 at = vec4(position, 1);
    tint = Tint();
#ifdef HAS_RollParams1
    at.x -= _RollOffset;
    vec2 edge = _RollParams3.zw - _RollParams2.zw;
    mat4 toClip = WorldToClip * ModelToWorld();
    vec2 unit = vec2(length(vec2(toClip[0].x, toClip[1].x)), length(vec2(toClip[0].y, toClip[1].y))) * _RollParams1.x / length(edge);
    alongBox = dot((toClip * at).xy / unit - _RollParams2.zw, edge) / dot(edge, edge);
#endif
#ifdef HAS_OutlineWidth
    glyph = uv1.xy == uv2.xy ? vec4(0, 0, 1, 1) : vec4(uv1.xy, uv2.xy);
    onMesh = position.xy;
#endif
#ifdef HAS_MaskPass
    piece = uv1.xy, onMask = uv1.zw;
#endif
#ifdef HAS_Wind
    vec2 onCloth = clamp((PictureUv() - _Rect.xy) / (_Rect.zw - _Rect.xy), 0, 1);
    float wave = sin(Clock.x * 3 - onCloth.x * 7 + onCloth.y * 4 + (_Offset.x + _Offset.y) * 0.01) * (1 - onCloth.y);
    at.xy += vec2(0.4, 1) * wave * _Wind;
    tint.rgb *= 1 - 0.15 * (1 - onCloth.y) + 0.15 * wave;
#endif
    gl_Position = WorldToClip * (ModelToWorld() * at);
    uv = PictureUv() * _MainTex_ST.xy + _MainTex_ST.zw;
    place = PlaceInMask(_ClipSpace, at);
    tint *= _Color * _RendererColor * vec4(vec3(_Brightness), _Alpha * _DesignAlpha);
}
#else
in vec2 uv, place;
in vec4 tint;
#ifdef HAS_RollParams1
in float alongBox;
#endif
#ifdef HAS_MaskPass
flat in vec2 piece;
in vec2 onMask;
#endif
#ifdef HAS_OutlineWidth
flat in vec4 glyph;
in vec2 onMesh;

float GlyphAt(vec2 at)
{
    return any(lessThan(at, glyph.xy)) || any(greaterThan(at, glyph.zw)) ? 0 : texture(_MainTex, at).a;
}
#endif
out vec4 result;

void main()
{
    if (_DisableClip == 0 && IsCutAway(_ClipRect, place)) discard;
#ifdef HAS_RollParams1
    if (alongBox < 0 || alongBox > 1) discard;
#endif
#ifdef HAS_MaskPass
    float cut = dot(texelFetch(_MaskTex, ivec2(onMask * vec2(textureSize(_MaskTex, 0))), 0), _MaskPass);
    if (cut <= piece.x || cut >= piece.y) discard;
#endif
#ifdef HAS_OutlineWidth
    float own = GlyphAt(uv), near = own;
    mat2 reach = mat2(dFdx(uv), dFdy(uv)) * inverse(mat2(dFdx(onMesh), dFdy(onMesh))) * _OutlineWidth;
    for (int i = 0; i < 16; ++i) {
        vec2 way = vec2(cos(float(i) * 0.3927), sin(float(i) * 0.3927));
        near = max(near, max(GlyphAt(uv + reach * way), GlyphAt(uv + reach * way * 0.5)));
    }
    float whole = max(own, near * _OutlineColor.a);
    result = vec4(mix(_OutlineColor.rgb, texture(_MainTex, uv).rgb * tint.rgb, own / max(whole, 0.001)), whole * tint.a);
#else
    result = texture(_MainTex, uv) * tint;
#endif
    result.rgb = Greyed(result.rgb);
    if (_StencilOp > 0 && result.a < 0.001) discard;  // not a part of a mask's shape
}
#endif
