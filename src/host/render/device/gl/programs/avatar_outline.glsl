// The picture of a character in a panel, with a line around what is marked in a second one. The other pass draws the line into the
// picture of his alpha.
//! draws Hidden/AvatarOutlineEffect
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _MainTex black
//! unset _SceneTex black

layout(std140) uniform Values {
    vec4 _Color;
    float _Width;  // pixels
};
uniform sampler2D _MainTex, _SceneTex;

void main()
{
    float near = 0;
    for (int i = 0; i < 12; ++i)
        near = max(near, texture(_MainTex, uv + vec2(cos(float(i) * 0.5236), sin(float(i) * 0.5236)) * _Width * TargetSize.zw).r);
    float line = near * (1 - texture(_MainTex, uv).r);
#if PASS == 1
    if (line < 0.5) discard;
    result = vec4(1);
#else
    result = mix(texture(_SceneTex, uv), _Color, line);
#endif
}
