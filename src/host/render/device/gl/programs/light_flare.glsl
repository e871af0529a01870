// What the sun draws in the lens: parts of one picture, added to the scene.
//! draws Hidden/LightFlare
//! unset _SrcBlend 1
//! unset _DstBlend 1
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _FlareTexture black

uniform sampler2D _FlareTexture;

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
    vec4 light = texture(_FlareTexture, uv);
    result = vec4(light.rgb * light.a * ToPicture(tint.rgb), 0);
}
#endif
