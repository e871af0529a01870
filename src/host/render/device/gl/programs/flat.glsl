// One colour all over.
//! draws Velmara Shaders/Util/SimpleColor
//! draws Velmara Shaders/SceneProp/Outline
//! draws Hidden/AvatarOutlineMesh
//! draws Character/HairHighlight
//! when _AreaColor
//! when _OutlineOffset
//! when _OutlineCutout
//! unset _Color 1 1 1 1

layout(std140) uniform Values {
    vec4 _Color;
    vec4 _AreaColor, _DyeMaskRange;  // instead, for the strands of hair whose colour is being chosen: from where to where
    float _OutlineOffset;  // metres
    float _OutlineCutout;  // what is thinner in the picture isn't there
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;

void main()
{
    mat4 toWorld = ModelToWorld();
    vec4 world = toWorld * vec4(position, 1);
#ifdef HAS_OutlineOffset
    world.xyz += WayOut(toWorld) * _OutlineOffset;
#endif
    gl_Position = WorldToClip * world;
    uv = uv0.xy;
}
#else
in vec2 uv;
out vec4 result;

void main()
{
#ifdef HAS_OutlineCutout
    if (texture(_MainTex, uv).a < _OutlineCutout) discard;
#endif
#ifdef HAS_AreaColor
    if (_OutputAlpha > 0) discard;  // the hair below covers the same
    if (Strand(uv) < _DyeMaskRange.x || Strand(uv) >= _DyeMaskRange.y) discard;
    result = _AreaColor;
#else
    result = _Color;
#endif
}
#endif
