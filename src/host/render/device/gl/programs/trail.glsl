// The path of light that the player leaves in a field of grass, as seen from above. It stays where it is, and fades.
//! draws Hidden/Velmara Shaders/Util/Flowmap
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _FlowmapParams0;  // how far the picture has moved with him; 1 while he walks, and 1 on the ground
    vec4 _FlowmapParams1;  // y: how wide the path is, squared; z: how bright; w: how dark the hour
    vec4 _FlowmapPlayerUV;
};
uniform sampler2D _MainTex;

void main()
{
    vec2 before = uv + _FlowmapParams0.xy, toMiddle = abs(before - 0.5), away = uv - _FlowmapPlayerUV.xy;
    float old = max(toMiddle.x, toMiddle.y) < 0.5 ? texture(_MainTex, before).r - sign(Clock.y) * max(Clock.y * 0.3, 0.004) : 0;
    float fresh = exp(-dot(away, away) / _FlowmapParams1.y) * _FlowmapParams0.z * _FlowmapParams0.w * _FlowmapParams1.z * _FlowmapParams1.w;
    result = vec4(max(old, fresh), 0, 0, 1);
}
