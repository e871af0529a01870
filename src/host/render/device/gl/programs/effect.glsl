// Particles, trails and what glows: a picture in a colour, added to what is there or laid over it.
//! draws Effect/*
//! draws Hidden/Effect/ParticlePolyline
//! draws Velmara Shaders/FX/*
//! draws Velmara Shaders/Util/Lightning
//! draws Velmara Shaders/Util/Starry
//! fits _TintColor _SrcBlend _DstBlend
//! unset _MainTex white
//! unset _Color 1 1 1 1
//! unset _ColorTint 1 1 1 1
//! unset _TintColor 0.5 0.5 0.5 0.5
//! unset _Intensity 1
//! unset _VertexAlpha 1

layout(std140) uniform Values {
    vec4 _Color, _ColorTint, _TintColor, _MainTex_ST;
    vec4 _ClipRect;  // in the world; nothing without a mask
    float _Intensity, _VertexAlpha;
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv, place;
out vec4 tint;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
    gl_Position = WorldToClip * world;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    place = world.xy;
    tint = color * _Color * _ColorTint * _TintColor * 2;
    tint.rgb *= _Intensity;
    tint.a *= _VertexAlpha;
}
#else
in vec2 uv, place;
in vec4 tint;
out vec4 result;

void main()
{
    if (_ClipRect.z > _ClipRect.x && (any(lessThan(place, _ClipRect.xy)) || any(greaterThan(place, _ClipRect.zw)))) discard;
    result = Shown(texture(_MainTex, uv) * tint);
}
#endif
