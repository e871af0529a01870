// A box around a part of the ground. It shows nothing but the character's shadow on what lies within it.
#pragma draws Velmara Shaders/Util/ShadowReceiver
#pragma unset _CustomShadowTex white
#pragma unset _CameraDepthTexture white
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _Cull 1

values {
    mat4 _CustomShadowMatrix;  // from the world to the shadow map and the depth there
    float _CustomShadowBias;
};
uniform sampler2D _CustomShadowTex, _CameraDepthTexture;

#ifdef VERTEX
void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
}
#else
out vec4 result;

void main()
{
    vec2 at = gl_FragCoord.xy * TargetSize.zw;
    vec4 world = inverse(WorldToClip) * vec4(vec3(at, texture(_CameraDepthTexture, at).r) * 2 - 1, 1);
    vec3 shadow = (_CustomShadowMatrix * vec4(world.xyz / world.w, 1)).xyz;
    bool isWithin = all(greaterThan(shadow, vec3(0))) && all(lessThan(shadow, vec3(1)));
    bool isShaded = isWithin && texture(_CustomShadowTex, shadow.xy).r < shadow.z - _CustomShadowBias;
    result = vec4(0, 0, 0, isShaded ? 0.4 : 0);
}
#endif
