// Hands the depth of one target on to another.
//! draws Custom/RenderDepth
//! draws Hidden/CustomResolve
//! unset _ZTest 8
//! unset _ZWrite 1
//! unset _MainTex black

uniform sampler2D _MainTex;

void main()
{
    gl_FragDepth = InputHere(_MainTex, uv).r;
    result = vec4(gl_FragDepth);
}
