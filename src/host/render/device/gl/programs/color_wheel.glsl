// The colour wheel: rings of cells, and outside them sectors of cells. Each cell hangs straight below the centre and is turned to
// its place here. In the custom mode the sectors fold into a square of one hue.
//! draws UI/RadialPallets
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlendAlpha 1
//! unset _Expand 2
//! unset _Fade 1

layout(std140) uniform Values {
    vec4 _RendererColor;
    vec4 _Color;      // the hue of the square
    vec4 _Square;     // its left, bottom, width and height
    vec4 _Cycle[3];   // of two rings and the sectors. y: the number of colours, 1 is that of the sectors
    vec4 _Angle[3];   // how far each has turned within one segment: cosine, sine
    float _Rotf[3];   // how many segments it has turned; backwards but for the second ring
    float _Custom;    // 0 a wheel, 1 on its way to the square or back, 2 a square without a wheel
    float _Expand;    // from nothing, or from the square, to the wheel
    float _Fade;      // 1 the colours of the cells, 0 those of the square
};
uniform sampler2D _Pallet;

#ifdef VERTEX
out vec2 inSquare, inCorner;
out vec4 tint;

vec2 Turned(vec2 v, vec2 direction)
{
    return vec2(v.x * direction.x - v.y * direction.y, v.x * direction.y + v.y * direction.x);
}

/// Row 0 of the picture has the colours of the rings, those of the second one from the right; the odd rows those of the sectors.
vec4 ColorOf(int ring, int cell)
{
    ivec2 size = textureSize(_Pallet, 0);
    int colors = int(_Cycle[ring].y * float(size.x / 2) + 0.5), turned = int(floor(ring == 1 ? _Rotf[1] : -_Rotf[ring]));
    int segment = ring == 2 ? int(normal.z) / 16 : int(abs(normal.z) + 0.5) / 16;
    int column = int(mod(float(segment + (ring == 1 ? turned : -turned)) + 0.5, float(max(colors, 1))));
    if (ring == 1 && column == 0) return vec4(0);
    return texelFetch(_Pallet, ring == 1 ? ivec2(size.x - 2 * column, 0) : ivec2(2 * column, ring == 2 ? 2 * cell + 1 : 0), 0);
}

void main()
{
    int cell = int(mod(normal.z, 16) + 0.5) - 1, ring = cell >= 0 ? 2 : color.g < 0.25 ? 0 : 1;
    vec2 spin = _Angle[ring].xy == vec2(0) ? vec2(1, 0) : _Angle[ring].xy;
    if (ring == 1) spin.y = -spin.y;
    vec2 place = Turned(Turned(position.xy + vec2(0, position.z), normal.xy), spin);
    float open = clamp(_Expand, 0, 1);
    if (_Custom == 2)  // the square alone, which comes from its middle and goes there
        place = mix(uv1.xy, _Square.xy + _Square.zw / 2, open);
    else
        place = _Custom > 0 ? mix(uv1.xy, place, open) : place * open;

    gl_Position = WorldToClip * (ModelToWorld() * vec4(place, 0, 1));
    inCorner = uv0.xy - 0.5;
    inSquare = (uv1.xy - _Square.xy) / max(_Square.zw, vec2(1));
    tint = ColorOf(ring, max(cell, 0)) * _RendererColor;
    if (_Custom == 0) tint.a *= _Fade;  // a closed wheel has gone
    else if (ring < 2) tint.a *= _Custom == 2 ? 0 : open;
}
#else
in vec2 inSquare, inCorner;  // the latter from the centre of its rounding
in vec4 tint;
out vec4 result;

void main()
{
    bool isTail = inCorner.y < -0.48;  // the outer edge rises in its middle
    if (tint.a < 0.01 || (length(inCorner) > 0.5 && !isTail)) discard;
    vec3 ofSquare = mix(vec3(1), _Color.rgb, clamp(1 - inSquare.x, 0, 1)) * clamp(inSquare.y, 0, 1);
    result = vec4(mix(ofSquare, tint.rgb, _Custom > 0 ? _Fade : 1), tint.a);
}
#endif
