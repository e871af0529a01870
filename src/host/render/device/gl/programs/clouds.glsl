// A layer of clouds on a dome, where the weather has a picture of them.
//! draws Sky/Clouds
//! when _CloudMap
//! when _CloudParams0
//! unset _SrcBlend 5
//! unset _DstBlend 10
//! unset _ZWrite 0
//! unset _CloudColor 1 1 1 1
//! unset _CloudAmbient 1 1 1 1
//! unset _CloudAmount 1
//! unset _Mask 1
//! unset _CloudRotate 0 1 0 0
//! unset _CloudLight 2 2 2 1
//! unset _AlphaSaturation 2
//! unset _CloudParams1 1

layout(std140) uniform Values {
    vec4 _CloudColor, _ShadowColor, _CloudAmbient;
    vec4 _CloudMap_ST, _Coord;  // of the older clouds: how small they seem, and how far they have drifted
    vec4 _CloudRotate;          // sine and cosine of how far the newer ones have turned
    vec4 _CloudParams0;  // x: how much cloud there is, of the older clouds; about a half is all of it
    vec4 _CloudParams1;  // x: how thick they are; y, z: from where to where their edge goes
    vec4 _SunColor, _SunRange;  // of the light round the sun in them: how narrow it is, how strong, how wide at rims; w: of shades
    float _SunBrightness;
    float _Mask;         // the same of the newer ones; both fade with the weather
    vec4 _CloudLight;    // on the newer ones; 2 is usual,
    float _AlphaSaturation;  // as of this: how much cloud there is
    float _ScatterMultiplier, _Attenuation, _StepSize;  // of the sun that shines through them: how strong, and how soon it ends
    float _CloudAmount;  // while one layer gives way to another
};
uniform sampler2D _CloudMap;

#ifdef VERTEX
out vec3 direction;

void main()
{
    direction = mat3(ToWorld[0]) * position;
    gl_Position = (ToClip * vec4(mat3(ToView) * direction, 1)).xyww;
#ifndef HAS_CloudMap
    gl_Position = vec4(2, 2, 2, 1);  // beyond the picture
#endif
}
#else
in vec3 direction;
out vec4 result;

vec2 OnLayer(vec3 to)
{
    return to.xz / max(to.y + 0.2, 0.05) * 0.2;
}

void main()
{
    vec3 to = normalize(direction);
    vec2 at = OnLayer(to);
#ifdef HAS_CloudParams0
    float amount = min(_CloudParams0.x * 2, 1) * _CloudParams1.x;
    at = at * 2 * _CloudMap_ST.x + _Coord.xy * 0.02;
#else
    float amount = _Mask * _AlphaSaturation / 2;
    mat2 turn = mat2(_CloudRotate.yx, vec2(-1, 1) * _CloudRotate.xy);
    vec2 toSun = turn * (OnLayer(ToSun.xyz) - at);
    at = turn * at;
#endif
    vec4 cloud = texture(_CloudMap, at);
    float cover = min(cloud.r * amount, 1), shade = 1 - cloud.g;
    float height = clamp(to.y * 4, 0, 1);
    vec3 day = min(ToPicture(SunColor.rgb * 0.8 + SkyLight.rgb), 1);
#ifdef HAS_CloudParams0
    float narrow = max(_SunRange.x, 1) / mix(max(_SunRange.z, 0.1), 1, cloud.r);
    day += _SunColor.rgb * _SunBrightness * pow(max(dot(to, ToSun.xyz), 0.0001), narrow) * _SunRange.y;
    cover = pow(cover, max(_CloudParams1.z - _CloudParams1.y, 0.01) / 0.15);
    shade = min(shade * _SunRange.w, 1);
#else
    float before = 0;  // how much cloud there is towards the sun
    for (int i = 1; i <= 3; ++i) before += texture(_CloudMap, at + normalize(toSun) * _StepSize * float(i)).r;
    day *= min(_CloudAmbient.rgb * 1.2, 1) * _CloudLight.rgb / 2;
    day += min(SunColor.rgb, 1) * _ScatterMultiplier * exp(-before * _Attenuation) * 0.15;
#endif
    result = vec4(mix(_CloudColor.rgb, _ShadowColor.rgb, shade) * day, cover * height * _CloudAmount * (1 - FogInSky(to * 1000).a));
}
#endif
