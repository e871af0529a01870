// Damage numbers. All corners of a number stand at its anchor; uv1 is the way from there, in units of the world.
//! draws UI/DamageNumber
//! unset _SrcBlendAlpha 1

uniform sampler2D _MainTex;

#ifdef VERTEX
out vec2 uv;
out vec4 tint;

void main()
{
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1) + vec4(uv1.xy, 0, 0));
    uv = uv0.xy;
    tint = color;
}
#else
in vec2 uv;
in vec4 tint;
out vec4 result;

void main()
{
    result = texture(_MainTex, uv) * tint;
}
#endif
