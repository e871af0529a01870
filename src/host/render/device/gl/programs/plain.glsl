// A picture and a colour, as they are.
//! draws *
//! draws Unlit/Texture
//! unset _MainTex white
//! unset _Color 1 1 1 1
//! unset _MainColor 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color, _MainColor, _MainTex_ST;
    float _Cutoff;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;
out vec4 tint;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = PictureUv() * _MainTex_ST.xy + _MainTex_ST.zw;
    tint = color * _Color * _MainColor;
}
#else
in vec2 uv;
in vec4 tint;
out vec4 result;

void main()
{
    result = texture(_MainTex, uv) * tint;
}
#endif
