// A text for a picture of its own.
//! draws Velmara Shaders/Util/Firework Text Render
//! when _GAMMA_TO_LINEAR
//! unset _ZWrite 0
//! unset _SrcBlend 1
//! unset _DstBlend 10
//! unset _MainTex white

layout(std140) uniform Values {
    vec4 _TextureSampleAdd;  // white, as a font's picture may have no colours
};
uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;
out vec4 tint;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    uv = uv0.xy;
    tint = color;
}
#else
in vec2 uv;
in vec4 tint;
out vec4 result;

void main()
{
    result = min(texture(_MainTex, uv) + _TextureSampleAdd, 1) * tint;
#ifdef HAS_GAMMA_TO_LINEAR
    result.rgb *= result.rgb;
#endif
}
#endif
