// A bolt of lightning: lines without width, whose corners know the line's direction, its width and how late the bolt gets there.
//! draws Velmara Shaders/Util/Lightning
//! unset _SrcBlend 5
//! unset _DstBlend 1
//! unset _ZWrite 0
//! unset _Cull 0

layout(std140) uniform Values {
    vec4 _Color;
    float _Brightness, _Amount;
};

#ifdef VERTEX
out vec2 glow;

void main()
{
    vec3 aside = vec3(normal.y, -normal.x, 0) * normal.z;
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position + aside, 1));
    glow = color.gb;
}
#else
in vec2 glow;
out vec4 result;

void main()
{
    if (glow.y > _Amount) discard;
    result = vec4(_Color.rgb, min(_Color.a * glow.x * _Brightness, 1));
}
#endif
