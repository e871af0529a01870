// Blurs along edges that show steps.
//! draws Hidden/PostProcessing/FXAA : 0
//! draws Hidden/PostProcessing/SubpixelMorphologicalAntialiasing
//! when SHARPEN
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black

layout(std140) uniform Values {
    float _Sharpness;
};
uniform sampler2D _InputTexture;

float Brightness(vec3 color)
{
    return dot(color, vec3(0.3, 0.6, 0.1));
}

/// The picture so many pixels from here.
vec3 Beside(vec2 pixels)
{
#ifdef EACH_PIXEL
    ivec2 inner = clamp(ivec2(gl_FragCoord.xy), ivec2(1), textureSize(_InputTexture, 0) - 2);
    return texelFetch(_InputTexture, inner + ivec2(pixels), 0).rgb;
#else
    return texture(_InputTexture, uv + pixels / vec2(textureSize(_InputTexture, 0))).rgb;
#endif
}

void main()
{
    result = InputHere(_InputTexture, uv);
    vec3 left = Beside(vec2(-1, 0)), right = Beside(vec2(1, 0)), below = Beside(vec2(0, -1)), above = Beside(vec2(0, 1));
    float here = Brightness(result.rgb);
    vec4 beside = vec4(Brightness(left), Brightness(right), Brightness(below), Brightness(above));
    float least = min(here, min(min(beside.x, beside.y), min(beside.z, beside.w)));
    float most = max(here, max(max(beside.x, beside.y), max(beside.z, beside.w)));
    if (most - least > max(0.05, most * 0.125)) {
        vec2 along = abs(vec2(beside.w - beside.z, beside.x - beside.y));
        along = min(along / max(min(along.x, along.y), 0.0001), 4) * 0.17;
        result.rgb += along.x * (0.5 * (left + right) - result.rgb) + along.y * (0.5 * (below + above) - result.rgb);
    }
#ifdef HAS_SHARPEN
    result.rgb += (here - dot(beside, vec4(0.25))) * _Sharpness;
#endif
}
