// Light that falls into a panel, behind the character there.
//! draws UI/Rays
//! when _FilterColor
//! when _AlphaTex_ST
//! when _RChannelAsAlpha
//! unset _UIGodrayTex black
//! unset _AlphaTex transparent
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlend 1
//! unset _DstBlend 1

layout(std140) uniform Values {
    vec4 _RendererColor;
    vec4 _AlphaTex_ST;  // where on the screen his picture lies
};
uniform sampler2D _UIGodrayTex, _AlphaTex;

#ifdef VERTEX
out vec2 uv, onScreen;
out vec4 tint;

void main()
{
    vec4 clip = gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy;
    onScreen = clip.xy / clip.w * 0.5 + 0.5;
    tint = Tint() * _RendererColor;
}
#else
in vec2 uv, onScreen;
in vec4 tint;
out vec4 result;

void main()
{
    vec2 toEdge = smoothstep(vec2(0), vec2(0.25), 0.5 - abs(uv - 0.5));
    float light = texture(_UIGodrayTex, onScreen).r * toEdge.x * toEdge.y;
#ifdef HAS_AlphaTex_ST
    vec2 at = (onScreen - 0.5) * _AlphaTex_ST.xy + _AlphaTex_ST.zw + 0.5;
    vec4 character = at == clamp(at, 0, 1) ? texture(_AlphaTex, at) : vec4(0);
#ifdef HAS_RChannelAsAlpha
    light *= 1 - character.r;
#else
    light *= 1 - character.a;
#endif
#endif
    result = vec4(Greyed(vec3(1, 0.9, 0.7) * tint.rgb) * light * tint.a, 0);
}
#endif
