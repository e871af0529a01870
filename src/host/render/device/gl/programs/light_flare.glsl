// What the sun draws in the lens: parts of one picture, added to the scene.
#pragma draws Hidden/LightFlare
#pragma unset _SrcBlend 1
#pragma unset _DstBlend 1
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _FlareTexture black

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
