// The interface, texts and sprites: a picture in a colour, cut by masks.
//! draws UI/*
//! draws Sprites/Default
//! draws Velmara Shaders/UI/*
//! draws Hidden/UI/UIPainterCanvas
//! fits _Stencil _StencilComp _ColorMask
//! unset _MainTex white
//! unset _Color 1 1 1 1
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlendAlpha 1

layout(std140) uniform Values {
    vec4 _Color, _RendererColor, _MainTex_ST;
    vec4 _ClipRect;   // left, bottom, right, top; nothing without a mask
    mat4 _ClipSpace;  // from the mesh to its units; from the world without one
    float _StencilOp;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv, place;
out vec4 tint;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    gl_Position = WorldToClip * world;
    uv = PictureUv() * _MainTex_ST.xy + _MainTex_ST.zw;
    place = _ClipSpace[3][3] > 0 ? (_ClipSpace * vec4(position, 1)).xy : world.xy;
    tint = color * _Color * _RendererColor;
}
#else
in vec2 uv, place;
in vec4 tint;
out vec4 result;

void main()
{
    if (_ClipRect.z > _ClipRect.x && (any(lessThan(place, _ClipRect.xy)) || any(greaterThan(place, _ClipRect.zw)))) discard;
    result = texture(_MainTex, uv) * tint;
    if (_StencilOp > 0 && result.a < 0.001) discard;  // not a part of a mask's shape
}
#endif
