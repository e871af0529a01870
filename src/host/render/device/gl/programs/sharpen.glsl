// Sharpens a picture that is enlarged on the screen, unless hardly anything is to be seen there.
//! draws PostProcessing/Huawei/LIFE-SR
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black

layout(std140) uniform Values {
    float _Intensity, _SharpIntensityThreshold;
};
uniform sampler2D _InputTexture;

void main()
{
    vec2 pixel = 1 / vec2(textureSize(_InputTexture, 0));
    result = texture(_InputTexture, uv);
    vec3 beside = (texture(_InputTexture, uv + vec2(pixel.x, 0)) + texture(_InputTexture, uv - vec2(pixel.x, 0)) +
                   texture(_InputTexture, uv + vec2(0, pixel.y)) + texture(_InputTexture, uv - vec2(0, pixel.y))).rgb / 4;
    vec3 edge = result.rgb - beside;
    if (length(edge) > _SharpIntensityThreshold) result.rgb = clamp(result.rgb + edge * _Intensity, 0, 1);
}
