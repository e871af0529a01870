// A board with a picture, which a change sweeps over from above. Only those who change are exchanged.
//! draws Scene/Board
//! when _TRANSITION
//! unset _MainTexDown black
//! unset _MainTexUp black
//! unset _TransitionMaskTex white
//! unset _Color 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color, _MainTexDown_ST;
    float _YThreshold;
};
uniform sampler2D _MainTexDown, _MainTexUp, _TransitionMaskTex;

#ifdef VERTEX
out vec2 uv;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy * _MainTexDown_ST.xy + _MainTexDown_ST.zw;
}
#else
in vec2 uv;
out vec4 result;

void main()
{
    vec4 picture = texture(_MainTexDown, uv);
#ifdef HAS_TRANSITION
    vec4 next = texture(_MainTexUp, uv);
    if (uv.y > _YThreshold) picture = next;
    picture.rgb += vec3(0.3, 0.6, 0.9) * max(1 - abs(uv.y - _YThreshold) * 40, 0) * texture(_TransitionMaskTex, uv).r;
#endif
    result = vec4(mix(_Color.rgb, picture.rgb, picture.a), 1);
}
#endif
