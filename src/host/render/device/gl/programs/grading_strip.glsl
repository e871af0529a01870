// Works out what each colour becomes: a cube of colours whose slices stand side by side.
//! draws Hidden/PostProcessing/Lut2DBaker
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _Lut2D_Params;  // slices, half a pixel across and up, slices / (slices - 1)
    vec4 _UserLut2D_Params;  // of a cube that comes before all else, as `LookUp` wants them, and how much it counts
    vec4 _ColorBalance, _ColorFilter;
    vec4 _HueSatCon;  // turn of the hue, factors of saturation and contrast
    vec4 _ChannelMixerRed, _ChannelMixerGreen, _ChannelMixerBlue;
    vec4 _Lift, _InvGamma, _Gain;
    float _Brightness;
};
uniform sampler2D _Curves, _InputTexture;

const mat3 ToCones = mat3(0.390405, 0.0708416, 0.0231082, 0.549941, 0.963172, 0.128021, 0.00892632, 0.00135775, 0.936245);
const mat3 FromCones = mat3(2.85847, -0.210182, -0.041812, -1.62879, 1.1582, -0.118169, -0.024891, 0.000324281, 1.06867);

vec3 ToHue(vec3 color)  // with saturation and value
{
    vec4 p = color.g < color.b ? vec4(color.bg, -1, 2.0 / 3) : vec4(color.gb, 0, -1.0 / 3);
    vec4 q = color.r < p.x ? vec4(p.xyw, color.r) : vec4(color.r, p.yzx);
    float range = q.x - min(q.w, q.y);
    return vec3(abs(q.z + (q.w - q.y) / (6 * range + 0.0001)), range / (q.x + 0.0001), q.x);
}

vec3 FromHue(vec3 hue)
{
    vec3 p = abs(fract(hue.xxx + vec3(1, 2.0 / 3, 1.0 / 3)) * 6 - 3);
    return hue.z * mix(vec3(1), clamp(p - 1, 0, 1), hue.y);
}

float Curve(float at, bool isUpperRow, int channel)
{
    int count = textureSize(_Curves, 0).x, row = int(isUpperRow);
    float place = clamp(at, 0, 1) * float(count);  // the first pixel is the start of the curve, and its end follows the last one
    int first = min(int(place), count - 2);
    return mix(texelFetch(_Curves, ivec2(first, row), 0)[channel], texelFetch(_Curves, ivec2(first + 1, row), 0)[channel],
               place - float(first));
}

void main()
{
    vec2 at = uv - _Lut2D_Params.yz;
    vec3 color;
    color.r = fract(at.x * _Lut2D_Params.x);
    color.b = at.x - color.r / _Lut2D_Params.x;
    color.g = at.y;
    color *= _Lut2D_Params.w;
#if PASS == 1
    color = mix(color, LookUp(_InputTexture, color, _UserLut2D_Params.xyz), _UserLut2D_Params.w);
#endif

    color = (color * _Brightness - 0.5) * _HueSatCon.z + 0.5;
    color = max(color, 0);
    color = ToPicture(FromCones * (ToCones * (color * color) * _ColorBalance.xyz)) * _ColorFilter.rgb;  // eyes weigh light
    color = vec3(dot(color, _ChannelMixerRed.rgb), dot(color, _ChannelMixerGreen.rgb), dot(color, _ChannelMixerBlue.rgb));
    color = color * _Gain.rgb + _Lift.rgb;
    color = sign(color) * pow(abs(color), _InvGamma.rgb);

    vec3 hue = ToHue(max(color, 0));
    float more = 2 * Curve(hue.x, false, 1) * 2 * Curve(hue.y, false, 2) *
                 2 * Curve(dot(color, vec3(0.2126, 0.7152, 0.0722)), false, 3);
    hue.x += _HueSatCon.x;
    hue.x = fract(hue.x + Curve(hue.x, false, 0) - 0.5);
    color = FromHue(hue);
    color = mix(vec3(dot(color, vec3(0.2126, 0.7152, 0.0722))), color, _HueSatCon.y * more);

    color = vec3(Curve(color.r, true, 0), Curve(color.g, true, 0), Curve(color.b, true, 0));
    result = vec4(Curve(color.r, true, 1), Curve(color.g, true, 2), Curve(color.b, true, 3), 1);
}
