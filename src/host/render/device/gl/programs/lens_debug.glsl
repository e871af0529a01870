// What lens_focus.glsl says, for testers: red before the focus, blue behind it.
//! draws Hidden/PostProcessing/DebugCoC
//! unset _ZTest 8
//! unset _ZWrite 0

uniform sampler2D _MainTex;

void main()
{
    float blur = texture(_MainTex, uv).r;
    result = vec4(mix(vec3(1), blur < 0 ? vec3(1, 0, 0) : vec3(0, 0, 1), abs(blur)), 1);
}
