// One colour all over.
//! draws Velmara Shaders/Util/SimpleColor
//! draws Velmara Shaders/SceneProp/Outline
//! draws Hidden/AvatarOutlineMesh
//! draws Character/HairHighlight
//! when _AreaColor
//! unset _Color 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color;
    vec4 _AreaColor;  // instead, for the hair whose colour is being chosen
    float _OutlineOffset;  // metres
};

#ifdef VERTEX
void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    vec3 outwards = normalize(mat3(toWorld) * normal);
    gl_Position = WorldToClip * vec4(world.xyz + outwards * _OutlineOffset, 1);
}
#else
out vec4 result;

void main()
{
#ifdef HAS_AreaColor
    result = _AreaColor;
#else
    result = _Color;
#endif
}
#endif
