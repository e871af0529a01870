// Lines on a face that is being shaped. The part under the finger lights up, and a pattern streams from the finger.
//! draws Character/FacialGrid
//! unset _FacialTouchTex black
//! unset _FacialTouchMask black
//! unset _FacialTouchFlow black

layout(std140) uniform Values {
    vec4 _FacialTouchParams;  // the part: from and to, as in the mask; how strongly it shines, up to 0.5
    vec4 _FacialTouchFlowParams, _FacialTouchPos;  // x: how far the pattern has come; where the finger is
};
uniform sampler2D _FacialTouchTex, _FacialTouchMask, _FacialTouchFlow;

#ifdef VERTEX
out vec2 uv;
out vec3 place;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    gl_Position = WorldToClip * world;
    place = world.xyz;
    uv = uv0.xy;
}
#else
in vec2 uv;
in vec3 place;
out vec4 result;

void main()
{
    float part = texture(_FacialTouchMask, uv).r;
    bool isTouched = part > _FacialTouchParams.x && part < _FacialTouchParams.y;
    float line = texture(_FacialTouchTex, uv).r;
    float away = distance(place, _FacialTouchPos.xyz);  // metres
    float flow = texture(_FacialTouchFlow, vec2(away * 8 - _FacialTouchFlowParams.x)).r * exp(-15 * away);
    result = vec4(0.6, 0.9, 1, max(isTouched ? max(line, 0.5) : line * 0.5, flow) * min(_FacialTouchParams.z * 2, 1));
}
#endif
