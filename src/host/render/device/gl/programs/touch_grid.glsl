// Lines on a face that is being shaped. The part under the finger lights up.
//! draws Character/FacialGrid
//! unset _FacialTouchTex black
//! unset _FacialTouchMask black

layout(std140) uniform Values {
    vec4 _FacialTouchParams;  // the part: from and to, as in the mask; how strongly it shines
};
uniform sampler2D _FacialTouchTex, _FacialTouchMask;

#ifdef VERTEX
out vec2 uv;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy;
}
#else
in vec2 uv;
out vec4 result;

void main()
{
    float part = texture(_FacialTouchMask, uv).r;
    bool isTouched = part > _FacialTouchParams.x && part < _FacialTouchParams.y;
    float line = texture(_FacialTouchTex, uv).r;
    result = vec4(0.6, 0.9, 1, (isTouched ? max(line, 0.4) : line * 0.5) * _FacialTouchParams.z);
}
#endif
