// One colour all over.
//! draws Velmara Shaders/Util/SimpleColor
//! draws Velmara Shaders/Util/SimpleTransparent
//! draws Velmara Shaders/SceneProp/Outline
//! draws Velmara Shaders/SceneProp/SelectOutline
//! unset _Color 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color;
    float _OutlineOffset;
};

#ifdef VERTEX
void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    world.xyz += normalize(mat3(toWorld) * normal) * _OutlineOffset;
    gl_Position = WorldToClip * world;
}
#else
out vec4 result;

void main()
{
    result = _Color;
}
#endif
