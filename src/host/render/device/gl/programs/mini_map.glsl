// The minimap: the first rectangle of the array is the part of the picture that shows. It fades out towards the edge.
//! draws UI/MiniMap
//! when _FilterColor
//! unset _RendererColor 1 1 1 1
//! unset _SrcBlendAlpha 1

layout(std140) uniform Values {
    vec4 QuadUvArray[40];  // left, bottom, right, top
    vec4 _RendererColor;
    float sqrFadeOutRatio;  // the square of the part of the radius that is opaque
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv, fromCentre;
out vec4 tint;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = mix(QuadUvArray[0].xy, QuadUvArray[0].zw, uv0.xy);
    fromCentre = uv0.xy * 2 - 1;
    tint = Tint() * _RendererColor;
}
#else
in vec2 uv, fromCentre;
in vec4 tint;
out vec4 result;

void main()
{
    result = texture(_MainTex, uv) * tint;
    result.rgb = Greyed(result.rgb);
    result.a *= clamp((1 - dot(fromCentre, fromCentre)) / max(1 - sqrFadeOutRatio, 0.001), 0, 1);
}
#endif
