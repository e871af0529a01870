// Frosted glass: a panel through which the soft picture of what lies behind it shines.
//! draws UI/Frosted
//! when _BlurTex
//! when _GrabUI
//! when _FilterColor
//! unset _MainTex white
//! unset _BlurTex black
//! unset _GrabUI black
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlendAlpha 1

layout(std140) uniform Values {
    vec4 _RendererColor, _ClipRect;
    mat4 _ClipSpace;
};
uniform sampler2D _MainTex, _BlurTex, _GrabUI;

#ifdef VERTEX
out vec2 uv, inMask;
out vec4 tint, clip;

void main()
{
    clip = gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = PictureUv();
    tint = Tint() * _RendererColor;
    inMask = PlaceInMask(_ClipSpace, vec4(position, 1));
}
#else
in vec2 uv, inMask;
in vec4 tint, clip;
out vec4 result;

void main()
{
    if (IsCutAway(_ClipRect, inMask)) discard;
    vec2 at = clip.xy / clip.w * 0.5 + 0.5;
#ifdef HAS_BlurTex
    vec2 pixel = TargetSize.xy / vec2(textureSize(_BlurTex, 0));  // of that picture, which needn't have the screen's shape
    float reach = max(TargetSize.x, TargetSize.y) / 64, softness = log2(reach / max(pixel.x, pixel.y));
    vec3 behind = vec3(0);
    for (int i = 0; i < 16; ++i) {
        vec2 place = mat2(0.4, 0.1, -0.1, 0.4) * (vec2(i % 4, i / 4) - 1.5);  // aslant: in rows they would leave stripes
        behind += textureLod(_BlurTex, at + place * reach * TargetSize.zw, softness).rgb / 16;
    }
#elif defined(HAS_GrabUI)
    vec3 behind = texture(_GrabUI, at).rgb;
#else  // nothing softens the picture: milky glass
    vec3 behind = vec3(0.8);
#endif
    result = vec4(Greyed(behind * tint.rgb), texture(_MainTex, uv).a * tint.a);
#if !defined(HAS_BlurTex) && !defined(HAS_GrabUI)
    result.a *= 0.6;
#endif
}
#endif
