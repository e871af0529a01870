// Particles, trails and what glows: a picture in a colour, added to what is there or laid over it.
#pragma draws Effect/*
#pragma draws Hidden/Effect/ParticlePolyline
#pragma draws Velmara Shaders/FX/*
#pragma draws Velmara Shaders/Util/Lightning
#pragma draws Velmara Shaders/Util/Starry
#pragma fits _TintColor _SrcBlend _DstBlend
#pragma unset _MainTex white
#pragma unset _Color 1 1 1 1
#pragma unset _ColorTint 1 1 1 1
#pragma unset _TintColor 0.5 0.5 0.5 0.5
#pragma unset _Intensity 1
#pragma unset _VertexAlpha 1

values {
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
