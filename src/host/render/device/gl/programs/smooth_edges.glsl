// Blurs along edges that show steps.
#pragma draws Hidden/PostProcessing/FXAA : 0
#pragma draws Hidden/PostProcessing/SubpixelMorphologicalAntialiasing
#pragma when SHARPEN
#pragma unset _ZTest 8
#pragma unset _ZWrite 0
#pragma unset _InputTexture black

values {
    float _Sharpness;
};
uniform sampler2D _InputTexture;

#ifdef VERTEX
out vec2 uv;

void main()
{
    uv = OverArea();
}
#else
in vec2 uv;
out vec4 result;

float Brightness(vec3 color)
{
    return dot(color, vec3(0.3, 0.6, 0.1));
}

void main()
{
    vec2 pixel = 1 / vec2(textureSize(_InputTexture, 0));
    vec4 middle = texture(_InputTexture, uv);
    float here = Brightness(middle.rgb);
    float a = Brightness(texture(_InputTexture, uv + pixel * vec2(-0.5, -0.5)).rgb);
    float b = Brightness(texture(_InputTexture, uv + pixel * vec2(0.5, -0.5)).rgb);
    float c = Brightness(texture(_InputTexture, uv + pixel * vec2(-0.5, 0.5)).rgb);
    float d = Brightness(texture(_InputTexture, uv + pixel * vec2(0.5, 0.5)).rgb);
    float least = min(here, min(min(a, b), min(c, d))), most = max(here, max(max(a, b), max(c, d)));
    result = middle;
    if (most - least > max(0.05, most * 0.125)) {
        vec2 along = vec2(c + d - a - b, a + c - b - d);
        along = clamp(along / max(min(abs(along.x), abs(along.y)), 0.0001), -4, 4) * pixel;
        result.rgb = 0.5 * (texture(_InputTexture, uv + along * 0.17).rgb + texture(_InputTexture, uv - along * 0.17).rgb);
    }
#ifdef HAS_SHARPEN
    result.rgb += (here - 0.25 * (a + b + c + d)) * _Sharpness;
#endif
}
#endif
