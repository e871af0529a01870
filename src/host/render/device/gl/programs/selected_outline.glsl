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
    gl_Position = WorldToClip * (toWorld * vec4(position, 1));
    vec2 way = (WorldToClip * vec4(mat3(toWorld) * normal, 0)).xy * TargetSize.xy;
    gl_Position.xy += way / max(length(way), 0.0001) * TargetSize.zw * 2 * _OutlineWidth * gl_Position.w;
}
#else
out vec4 result;

void main()
{
    result = _OutlineColor;
}
#endif
