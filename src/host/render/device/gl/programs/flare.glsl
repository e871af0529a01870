// A glowing star of the lens, which a character hides.
//! draws UI/Flare
//! when _RChannelAsAlpha
//! when _FilterColor
//! unset _SrcBlend 5
//! unset _DstBlend 1
//! unset _SrcBlendAlpha 0
//! unset _DstBlendAlpha 1
//! unset _MaskTex transparent
//! unset _MaskTex_ST 0 0 0 0
//! unset _RendererColor 1 1 1 1
//! unset _Brightness 1

layout(std140) uniform Values {
    vec4 _MaskTex_ST, _RendererColor, _ClipRect;
    mat4 _ClipSpace;
    float _Rotation, _Brightness;
};
uniform sampler2D _MaskTex;

#ifdef VERTEX
out vec2 uv, onScreen, inMask;
out vec4 tint;

void main()
{
    vec4 clip = gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy * 2 - 1;
    onScreen = clip.xy / clip.w * 0.5;
    tint = Tint() * _RendererColor;
    inMask = PlaceInMask(_ClipSpace, vec4(position, 1));
}
#else
in vec2 uv, onScreen, inMask;
in vec4 tint;
out vec4 result;

void main()
{
    if (IsCutAway(_ClipRect, inMask)) discard;
    float away = length(uv), angle = atan(uv.y, uv.x) + _Rotation;
    float star = pow(abs(cos(angle * 5)), 12) * 0.6 + 0.4;  // the same after a tenth of a turn: a character's full one
    float ring = exp(-144 * (away - 0.75) * (away - 0.75)) * 0.25;
    float glow = star * pow(max(1 - away, 0), 2) + exp(-away * away * 40) + ring;
    vec2 at = onScreen * _MaskTex_ST.xy + _MaskTex_ST.zw + 0.5;
    vec4 mask = at == clamp(at, 0, 1) ? texture(_MaskTex, at) : vec4(0);  // beyond his picture nothing hides it
#ifdef HAS_RChannelAsAlpha
    float hidden = mask.r;
#else
    float hidden = mask.a;
#endif
    vec3 shown = Greyed(mix(vec3(1, 0.85, 0.6), vec3(1), glow) * tint.rgb);
    result = vec4(shown, clamp(glow * (1 - hidden), 0, 1) * tint.a * _Brightness);
}
#endif
