// Hands the depth of one target on to another.
#pragma draws Custom/RenderDepth
#pragma draws Hidden/CustomResolve
#pragma unset _ZTest 8
#pragma unset _ZWrite 1
#pragma unset _MainTex black

uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;

void main()
{
    uv = OverArea();
}
#else
in vec2 uv;
out vec4 result;

void main()
{
    gl_FragDepth = InputHere(_MainTex, uv).r;
    result = vec4(gl_FragDepth);
}
#endif
