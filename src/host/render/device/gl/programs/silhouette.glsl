// The shadow that something throws on the panel behind it: its outline, moved across the screen.
//! draws Hidden/Util/SceneUISilhouette
//! unset _SrcBlend 5
//! unset _DstBlend 10
//! unset _ZTest 2

layout(std140) uniform Values {
    vec4 _Color, _VertexOffset;
};

#ifdef VERTEX
void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    gl_Position.xy += _VertexOffset.xy * gl_Position.w;
}
#else
out vec4 result;

void main()
{
    gl_FragDepth = 0.999999;  // all at one depth, so no part darkens another, and behind what throws it
    result = _Color;
}
#endif
