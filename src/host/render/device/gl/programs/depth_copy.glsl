// Hands the depth of one target on to another.
#pragma draws Custom/RenderDepth
#pragma draws Hidden/CustomResolve
#pragma unset _ZTest 8
#pragma unset _ZWrite 1
#pragma unset _MainTex black

uniform sampler2D _MainTex;

void main()
{
    gl_FragDepth = InputHere(_MainTex, uv).r;
    result = vec4(gl_FragDepth);
}
