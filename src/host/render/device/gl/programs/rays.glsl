// Light that falls into a panel.
//! draws UI/Rays
//! when _FilterColor
//! unset _UIGodrayTex black
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlend 1
//! unset _DstBlend 1

layout(std140) uniform Values {
    vec4 _RendererColor;
};
uniform sampler2D _UIGodrayTex;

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
    result = vec4(Greyed(vec3(1, 0.9, 0.7) * tint.rgb) * light * tint.a, 0);
}
#endif
