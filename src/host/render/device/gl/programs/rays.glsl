// Light that falls into a panel.
#pragma draws UI/Rays
#pragma unset _UIGodrayTex black
#pragma unset _RendererColor 1 1 1 1
#pragma unset _SrcBlend 1
#pragma unset _DstBlend 1

values {
    vec4 _RendererColor;
};
uniform sampler2D _UIGodrayTex;

#ifdef VERTEX
out vec2 uv;
out vec4 tint;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy;
    tint = color * _RendererColor;
}
#else
in vec2 uv;
in vec4 tint;
out vec4 result;

void main()
{
    result = vec4(texture(_UIGodrayTex, uv).rgb * tint.rgb * tint.a, 0);
}
#endif
