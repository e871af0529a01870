// A box around a part of the ground. It shows nothing but the character's shadow on what lies within it, or where its material
// has the strength of a blob, a round shade under his feet.
//! draws Velmara Shaders/Util/ShadowReceiver
//! unset _CustomShadowTex white
//! unset _CameraDepthTexture white
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _Cull 1
//! unset _MainColor 0 0 0 0.4
//! when _Blob
//! when _SunShadowTex

layout(std140) uniform Values {
    mat4 _CustomShadowMatrix;  // from the world to the shadow map and the depth there
    vec4 _MainColor;           // alpha: how dark the shadow is
    float _CustomShadowBias, _Blob;
};
uniform sampler2D _CustomShadowTex, _CameraDepthTexture;

#ifdef VERTEX
#ifdef HAS_Blob
flat out mat4 toBox;
#endif

void main()
{
#ifdef HAS_Blob
    toBox = inverse(ModelToWorld());
#endif
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
}
#else
#ifdef HAS_Blob
flat in mat4 toBox;
#endif
out vec4 result;

void main()
{
    vec2 at = gl_FragCoord.xy * TargetSize.zw;
    vec4 world = inverse(WorldToClip) * vec4(vec3(at, texture(_CameraDepthTexture, at).r) * 2 - 1, 1);
#ifdef HAS_Blob
    vec3 place = (toBox * vec4(world.xyz / world.w, 1)).xyz;
    float low = place.y < -0.5 ? 0 : 1 - smoothstep(0.22, 0.3, place.y);  // not on his legs
    result = vec4(0, 0, 0, _Blob * low * (1 - smoothstep(0.1, 0.5, length(place.xz))));
    return;
#endif
    vec3 shadow = (_CustomShadowMatrix * vec4(world.xyz / world.w, 1)).xyz;
    bool isWithin = all(greaterThan(shadow, vec3(0))) && all(lessThan(shadow, vec3(1)));
    bool isShaded = isWithin && texture(_CustomShadowTex, shadow.xy).r < shadow.z - _CustomShadowBias;
    float shade = isShaded ? 1 : 0;
#ifdef HAS_SunShadowTex
    vec3 ground = world.xyz / world.w, up = normalize(cross(dFdx(ground), dFdy(ground)));
    if (abs(up.y) > 0.6) shade = max(shade, 1 - Sunlit(_SunShadowTex, (_SunShadowMatrix * vec4(ground, 1)).xyz));  // not on himself
#endif
    if (shade == 0) discard;  // it leaves no trace in the stencil, by which boxes that overlap shade a place once
    result = vec4(0, 0, 0, _MainColor.a * shade);
}
#endif
