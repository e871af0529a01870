// Bends the scene behind it: hot air, shock waves. The picture tells which way, like a map of bumps.
//! draws Effect/Normal Distort
//! unset _GrabWater black
//! unset _MainTex bump
//! unset _TintColor 0.5 0.5 0.5 0.5
//! unset _VertexAlpha 1
//! unset _DesignAlpha 1

layout(std140) uniform Values {
    vec4 _TintColor, _MainTex_ST;
    float _VertexAlpha, _DesignAlpha;
};
uniform sampler2D _MainTex, _GrabWater;

#ifdef VERTEX
out vec2 uv;
out vec4 clip;
out float strength;

void main()
{
    clip = gl_Position = WorldToClip * ModelToWorld() * vec4(position, 1);
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    strength = color.a * _TintColor.a * 2 * _VertexAlpha * _DesignAlpha;
}
#else
in vec2 uv;
in vec4 clip;
in float strength;
out vec4 result;

void main()
{
    if (textureSize(_GrabWater, 0).x <= 1) discard;  // the scene isn't kept for it at low quality
    vec4 bump = texture(_MainTex, uv);
    vec2 at = clip.xy / clip.w * 0.5 + 0.5;
    result = vec4(texture(_GrabWater, at + (bump.rg * 2 - 1) * bump.a * strength * 0.1 / max(clip.w, 1)).rgb, 1);
}
#endif
