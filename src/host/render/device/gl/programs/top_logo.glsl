// Texts and pictures over heads. The whole part of uv1.x tells what is drawn: 0 a glyph or a picture, 1 a glyph's outline, 2 a
// sprite of _ImgTex. Its fraction and that of uv1.y are the hundreds and the rest of an index into the alphas.
//! draws UI/TopLogo
//! unset _SrcBlendAlpha 1
//! unset _CameraDepthTexture white

layout(std140) uniform Values {
    vec4 toplogoTextTextureSize;  // 1 / pixels, then pixels
    vec4 TopLogoAlphaArrayA[50], TopLogoAlphaArrayB[50], TopLogoAlphaArrayC[50], TopLogoAlphaArrayD[50];
    float _ZTest;
};
uniform sampler2D _MainTex, _ImgTex;
uniform sampler2D _CameraDepthTexture;  // the scene's; texts stand in the interface at the depth of their owner

#ifdef VERTEX
out vec2 uv;
out vec4 tint;
flat out int kind;

/// Each number holds four alphas, as digits to base 32 of which 30 is the highest.
float AlphaOf(int index)
{
    int number = index / 4, place = number / 4 % 50;
    vec4 four = number < 200   ? TopLogoAlphaArrayA[place]
                : number < 400 ? TopLogoAlphaArrayB[place]
                : number < 600 ? TopLogoAlphaArrayC[place]
                               : TopLogoAlphaArrayD[place];
    int digits = int(four[number % 4] + 0.5) >> 5 * (index % 4);
    return float(digits & 31) / 30;
}

void main()
{
    kind = int(uv1.x);
    // An outline is a pixel wider than its glyph, whose corners come from the upper left to the lower right.
    vec2 wider = kind == 1 ? vec2(gl_VertexID % 2 * 2 - 1, 1 - gl_VertexID / 2 % 2 * 2) : vec2(0);
    gl_Position = WorldToClip * (ModelToWorld() * vec4(position + vec3(wider, 0), 1));
    uv = uv0.xy + wider * toplogoTextTextureSize.xy;
    tint = color;
    tint.a *= AlphaOf(int(fract(uv1.x) * 100) * 100 + int(fract(uv1.y) * 100));
}
#else
in vec2 uv;
in vec4 tint;
flat in int kind;
out vec4 result;

void main()
{
    if (_ZTest != 8 && texture(_CameraDepthTexture, gl_FragCoord.xy * TargetSize.zw).r < gl_FragCoord.z) discard;
    vec2 a = (dFdx(uv) + dFdy(uv)) * 0.25, b = (dFdx(uv) - dFdy(uv)) * 0.25;  // small letters keep their thin strokes
    result = kind == 2 ? texture(_ImgTex, uv)
                       : (texture(_MainTex, uv + a) + texture(_MainTex, uv - a) + texture(_MainTex, uv + b) + texture(_MainTex, uv - b)) / 4;
    float own = result.a;
    if (kind == 1) {
        for (int i = 0; i < 8; ++i) {
            float angle = float(i) * 0.785398;
            result.a = max(result.a, texture(_MainTex, uv + vec2(cos(angle), sin(angle)) * toplogoTextTextureSize.xy).a);
        }
    }
    result *= tint;
    if (kind == 1) result.a *= (1 - own) / max(1 - own * tint.a, 0.001);  // inside, the background shines through the glyph alone
}
#endif
