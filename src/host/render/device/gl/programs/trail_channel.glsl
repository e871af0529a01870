// One colour of the picture that trail.glsl draws, for testers.
//! draws Hidden/Velmara Shaders/Util/FlowmapDebugger
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _FlowMapTex black

uniform sampler2D _FlowMapTex;

void main()
{
    result = vec4(vec3(texture(_FlowMapTex, uv)[PASS]), 1);
}
