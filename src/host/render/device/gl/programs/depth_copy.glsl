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
#ifndef EACH_PIXEL  // the farthest of four: the colour beside an edge is already that of what lies behind it
    vec2 near = 0.7 / vec2(textureSize(_MainTex, 0));
    for (int i = 0; i < 4; ++i) gl_FragDepth = max(gl_FragDepth, texture(_MainTex, uv + (vec2(i & 1, i >> 1) * 2 - 1) * near).r);
#endif
    result = vec4(gl_FragDepth);
}
