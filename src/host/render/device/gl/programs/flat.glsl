// One colour all over.
//! draws Velmara Shaders/Util/SimpleColor
//! draws Velmara Shaders/Util/SimpleTransparent
//! draws Velmara Shaders/SceneProp/Outline
//! draws Velmara Shaders/SceneProp/SelectOutline
//! draws Hidden/AvatarOutlineMesh
//! draws Character/HairHighlight
//! when _OutlineWidth
//! when _AreaColor
//! unset _Color 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color;
    vec4 _AreaColor;     // instead, for the hair whose colour is being chosen
    vec4 _OutlineColor;  // instead, for what is selected
    float _OutlineOffset, _OutlineWidth;  // metres; pixels
};

#ifdef VERTEX
void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    vec3 outwards = normalize(mat3(toWorld) * normal);
#ifdef HAS_OutlineWidth
    gl_Position = WorldToClip * world;
    vec2 way = (WorldToClip * vec4(outwards, 0)).xy * TargetSize.xy;
    gl_Position.xy += way / max(length(way), 0.0001) * TargetSize.zw * 2 * _OutlineWidth * gl_Position.w;
#else
    gl_Position = WorldToClip * vec4(world.xyz + outwards * _OutlineOffset, 1);
#endif
}
#else
out vec4 result;

void main()
{
#if defined(HAS_OutlineWidth)
    result = _OutlineColor;
#elif defined(HAS_AreaColor)
    result = _AreaColor;
#else
    result = _Color;
#endif
}
#endif
