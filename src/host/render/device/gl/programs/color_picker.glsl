// What colours are picked from: a square of one hue, a line of one hue and saturation, or a line between two colours.
//! draws UI/HSVPicker
//! when _FilterColor
//! unset _MainTex white
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlendAlpha 1

layout(std140) uniform Values {
    vec4 _RendererColor, _ClipRect;
    mat4 _ClipSpace;
    vec4 _HueSaturateRange, _VueRange;  // from and to: hue and saturation, value; nothing for a single hue
    float _Hue, _Saturation;            // a negative saturation runs from left to right
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv, inMask;
out vec4 tint;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy;
    tint = Tint() * _RendererColor;
    inMask = PlaceInMask(_ClipSpace, vec4(position, 1));
}
#else
in vec2 uv, inMask;
in vec4 tint;
out vec4 result;

void main()
{
    if (IsCutAway(_ClipRect, inMask)) discard;
    vec3 hsv = _Saturation < 0 ? vec3(_Hue, uv) : vec3(_Hue, _Saturation, uv.x);
    if (_HueSaturateRange != vec4(0) || _VueRange.xy != vec2(0))
        hsv = vec3(mix(_HueSaturateRange.xz, _HueSaturateRange.yw, uv.x), mix(_VueRange.x, _VueRange.y, uv.x));
    result = vec4(Greyed(OfHsv(hsv) * tint.rgb), texture(_MainTex, uv).a * tint.a);
}
#endif
