// The line around what is selected, beside what selected_mark.glsl has marked.
//! draws Velmara Shaders/SceneProp/SelectOutline : Line
//! unset _Stencil 1
//! unset _StencilComp 6
//! unset _StencilReadMask 7
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _OutlineColor;
    float _OutlineWidth;  // pixels
};

#ifdef VERTEX
void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
    float pixel = (WorldToClip * world).w * length(SightUp.xyz) * FullSize.w;  // in metres, there
    gl_Position = WorldToClip * vec4(world.xyz + WayOut(toWorld) * pixel * _OutlineWidth, 1);
}
#else
out vec4 result;

void main()
{
    result = _OutlineColor;
}
#endif
