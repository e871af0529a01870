// Joins the scene with everything that follows it on the screen, in one pass.
//! draws Hidden/PostProcessing/Uber Shader
//! when DEPTH_OF_FIELD
//! when _DEBUG_COC_VIEW
//! when SCREEN_EFFECT
//! when UNDER_WATER
//! when UV_NOISE
//! when GLITCH_EFFECT
//! when CHROMATIC_ABERRATION
//! when RADIAL_BLUR
//! when _SunColor
//! when BLOOM
//! when AUTO_EXPOSURE
//! when OUTLINE_EFFECT
//! when _CameraDepthTexture
//! when VIGNETTE_CLASSIC
//! when VIGNETTE_MASKED
//! when DISSOLVE_CONVERT
//! when COLOR_FILTER
//! when COLOR_FILTER_CLASSIC
//! when COLOR_FILTER_COLORPENCIL
//! when CLEAR_COLOR
//! when COLOR_GRADING
//! when USER_LUT
//! when BLINDNESS
//! when _UIMODEL
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _InputTexture black
//! unset _UnderWaterColor 1 1 1 1
//! unset _FirstBloomTex black
//! unset _OriginalBloom 1
//! unset _ColorBuffer black
//! unset _ClearAndFresnelTex transparent
//! unset _ClearColor 1 1 1 1
//! unset _ClearAdjustParams 1 0 1 0
//! unset _Vignette_Width 1
//! unset _Vignette_YIntensity 1

layout(std140) uniform Values {
    vec4 _SunColor, _Bloom_Settings;
    float _OriginalBloom;  // 0: a picture of its own shows the glow
    vec4 _DepthOfFieldDensity;  // of the blur before the focus, and behind it
    vec4 _TotalFactor, _WaveFactor;                  // distance, time, strength; width, how far it has come
    vec4 _GlitchParams;                              // speed, strength, blocks across and up
    vec4 _RGBOffset, _RGBValueOffset;
    vec4 _MovingCenter;
    float _Strength, _SampleDist, _ColorImpact, _RadiusMask;
    vec4 _EdgeColor, _NonEdgeColor;
    float _SampleRange, _DepthThreshold, _DepthArea;
    vec4 _Vignette_Color, _Vignette_Center, _Vignette_Settings;  // strength, softness, roundness, 1 for a circle
    float _Vignette_Color_Intensity, _Vignette_Width, _Vignette_YIntensity, _Vignette_Opacity;
    vec4 _DissolveConvertEdgeColor, _DissolveConvertParams;  // scale of the noise, how far it has come, width and strength of the edge
    vec4 _ObjectPosition;            // from where it spreads:
    float _DissolveConvertDepthOn;   // 1: over what is seen, else over an upright plane there
    vec4 _FilterColor, _FilterSpecularColor;
    vec4 _AdjustParams;       // brightness, saturation, contrast (from -1 to 2, and 1 changes nothing), strength
    vec4 _FilterExtraParams;  // how far it reaches from the corners
    vec4 _ClearColor, _ClearAdjustParams;  // of effects that a filter leaves out: brightness; z: contrast
    vec4 _Lut2D_Params, _UserLut_Params;
    vec4 _BlindnessCenter;  // z and w: its shape
    float _BlindnessColorImpact, _BlindnessMaskScale;
    vec4 _UnderWaterNoiseSpeed, _UnderWaterColor, _UnderWaterParam;  // w: how strong that colour is, from 0.5 to 10
    float _UnderWaterNoiseAmount, _AutoExposure_Intensity;
};
uniform sampler2D _InputTexture;
uniform sampler2D _DepthOfFieldTex, _DepthOfFieldCoCTex;
uniform sampler2D _ColorBuffer, _FirstBloomTex, _AutoExposureTex, _CameraDepthTexture;
uniform sampler2D _Vignette_Mask, _DissolveConvertNoiseTex, _Lut2D, _UserLut, _BlindnessMaskTex, _UnderWaterNoise;
uniform sampler2D _UVNoiseTex, _ClearAndFresnelTex;  // where hot air bends what is seen, and what glows where filters don't reach

float Brightness(vec3 color)
{
    return dot(color, vec3(0.2126, 0.7152, 0.0722));
}

/// Soft light: a tint above a half lightens, one below darkens, and grey in the middle changes nothing.
vec3 Tint(vec3 color, vec4 tint)
{
    vec3 shown = clamp(color, 0, 1);
    return mix(color, shown * mix(shown, 2 - shown, tint.rgb), tint.a);
}

/// How much the depth there leaves the line between both sides: nothing on what is even, however steep.
float Crease(vec2 at, float here, vec2 reach)
{
    return abs(texture(_CameraDepthTexture, at + reach).r + texture(_CameraDepthTexture, at - reach).r - 2 * here);
}

vec2 Bend(vec2 at)
{
#ifdef HAS_SCREEN_EFFECT
    vec2 away = (at - 0.5) * vec2(TargetSize.x / TargetSize.y, 1);
    float distance = length(away);
    float ring = clamp(_WaveFactor.x - abs(_WaveFactor.y - distance), 0, 1);
    at += away / max(distance, 0.0001) * sin(distance * _TotalFactor.x + Clock.x * _TotalFactor.y) * _TotalFactor.z * 0.01 * ring;
#endif
#ifdef HAS_UNDER_WATER
    at += (texture(_UnderWaterNoise, at + _UnderWaterNoiseSpeed.xy * Clock.x).rg - 0.5) * _UnderWaterNoiseAmount * 0.02;
#endif
#ifdef HAS_UV_NOISE
    float heat = texture(_UVNoiseTex, at).r;
    vec2 bent = at + heat * 0.01 * sin(at.yx * 90 + Clock.x * 5);
    if (texture(_UVNoiseTex, bent).r > heat * 0.8) at = bent;  // what stands before the hot air isn't drawn into it
#endif
#ifdef HAS_GLITCH_EFFECT
    vec2 block = floor(at * max(_GlitchParams.zw, 1));
    float chance = fract(sin(dot(vec3(block, floor(Clock.x * _GlitchParams.x * 20)), vec3(12.9898, 78.233, 37.719))) * 43758.5453);
    at.x += (chance > 0.8 ? chance - 0.9 : 0) * _GlitchParams.y;
#endif
    return at;
}

vec3 Focused(vec2 at)
{
#if defined(HAS_SCREEN_EFFECT) || defined(HAS_UNDER_WATER) || defined(HAS_UV_NOISE) || defined(HAS_GLITCH_EFFECT) || defined(HAS_CHROMATIC_ABERRATION) || defined(HAS_RADIAL_BLUR)
    vec3 color = texture(_InputTexture, at).rgb;
#else
    vec3 color = InputHere(_InputTexture, at).rgb;
#endif
#ifdef HAS_DEPTH_OF_FIELD
    float focus = texture(_DepthOfFieldCoCTex, at).r * 2 - 1;
    float blur = clamp(abs(focus) * 3 * (focus < 0 ? _DepthOfFieldDensity.x : _DepthOfFieldDensity.y), 0, 1);
    color = mix(color, texture(_DepthOfFieldTex, at).rgb, blur);
#ifdef HAS_DEBUG_COC_VIEW
    color = focus < 0 ? vec3(-focus, 0, 0) : vec3(0, 0, focus);
#endif
#endif
    return color;
}

vec3 ThroughLens(vec2 at)
{
    vec3 color = Focused(at);
#ifdef HAS_CHROMATIC_ABERRATION
    color.r = Focused(at + _RGBOffset.xy * _RGBValueOffset.x).r;
    color.g = Focused(at + _RGBOffset.zw * _RGBValueOffset.y).g;
#endif
    return color;
}

void main()
{
    vec2 at = Bend(uv);
    vec3 color = ThroughLens(at);
#ifdef HAS_RADIAL_BLUR
    vec2 fromCenter = at - _MovingCenter.xy;
    vec3 sum = vec3(0);
    for (int i = -5; i <= 5; ++i) sum += ThroughLens(at + fromCenter * (float(i) * _SampleDist * 0.03));
    color = mix(color, sum / 11 * _ColorImpact, clamp((length(fromCenter) - _RadiusMask) * _Strength, 0, 1));
#endif
#ifdef HAS_UNDER_WATER
    color *= mix(vec3(1), _UnderWaterColor.rgb, clamp(_UnderWaterParam.w * 0.2, 0, 1));
#endif
#ifdef HAS_SunColor
    color += texture(_ColorBuffer, at).rgb * _SunColor.rgb;
#endif
#if defined(HAS_BLOOM) || defined(HAS_AUTO_EXPOSURE)
    color += texture(_FirstBloomTex, at).rgb * _Bloom_Settings.y * _OriginalBloom;
#endif
#ifdef HAS_AUTO_EXPOSURE
    color /= 1 + Brightness(texture(_AutoExposureTex, vec2(0.5)).rgb) * _AutoExposure_Intensity;  // it has only what is too bright
#endif
#if defined(HAS_OUTLINE_EFFECT) && defined(HAS_CameraDepthTexture)
    vec2 reach = min(_SampleRange, 1) / vec2(textureSize(_CameraDepthTexture, 0));
    float here = texture(_CameraDepthTexture, at).r, edge = max(Crease(at, here, reach), Crease(at, here, vec2(reach.x, -reach.y)));
    vec4 drawn = edge > _DepthThreshold * (1 - here) ? _EdgeColor : _NonEdgeColor;
    color = mix(color, drawn.rgb, drawn.a);
#endif
#ifdef HAS_COLOR_GRADING
    color = LookUp(_Lut2D, color, _Lut2D_Params.xyz);
#endif
#ifdef HAS_USER_LUT
    color = mix(color, LookUp(_UserLut, color, _UserLut_Params.xyz), _UserLut_Params.w);
#endif
#if defined(HAS_COLOR_FILTER) || defined(HAS_COLOR_FILTER_CLASSIC) || defined(HAS_COLOR_FILTER_COLORPENCIL)
    vec3 clear = color;
    vec3 filtered = mix(vec3(Brightness(color)), color, _AdjustParams.y) * _AdjustParams.x;
    filtered = (filtered - 0.5) * (1 + _AdjustParams.z) / 2 + 0.5;
#ifdef HAS_COLOR_FILTER
    filtered = Tint(Tint(filtered, _FilterColor), _FilterSpecularColor);
#endif
#ifdef HAS_COLOR_FILTER_CLASSIC
    filtered = vec3(dot(filtered, vec3(0.393, 0.769, 0.189)), dot(filtered, vec3(0.349, 0.686, 0.168)),
                    dot(filtered, vec3(0.272, 0.534, 0.131)));
#endif
#ifdef HAS_COLOR_FILTER_COLORPENCIL
    float own = Brightness(texture(_InputTexture, at).rgb), beside = Brightness(texture(_InputTexture, at + 1.5 * TargetSize.zw).rgb);
    float line = clamp(abs(beside - own) / max(own + beside, 0.01) * 6 - 0.2, 0, 1);
    filtered = (1 - line) * mix(vec3(1), filtered, 0.5);
#endif
    vec2 shape = vec2(TargetSize.x / TargetSize.y, 1);
    float toCorner = length(0.5 * shape) - length((uv - 0.5) * shape);
    color = mix(color, filtered, toCorner < _FilterExtraParams.x ? _AdjustParams.w : 0);
#ifdef HAS_CLEAR_COLOR
    clear = ((clear - 0.5) * (1 + _ClearAdjustParams.z) / 2 + 0.5) * _ClearAdjustParams.x;
    clear *= mix(vec3(1), _ClearColor.rgb, _ClearColor.a);
    color = mix(color, clear, texture(_ClearAndFresnelTex, at).a);
#endif
#endif
#ifdef HAS_CLEAR_COLOR
    color += texture(_ClearAndFresnelTex, at).rgb;
#endif
#ifdef HAS_VIGNETTE_CLASSIC
    vec2 away = abs(uv - _Vignette_Center.xy) * _Vignette_Settings.x * vec2(_Vignette_Width, _Vignette_YIntensity);
    away.x *= mix(1, TargetSize.x / TargetSize.y, _Vignette_Settings.w);
    away = pow(clamp(away, 0, 1), vec2(_Vignette_Settings.z));
    float open = pow(clamp(1 - dot(away, away), 0, 1), _Vignette_Settings.y);
    color *= mix(vec3(1), _Vignette_Color.rgb * _Vignette_Color_Intensity, (1 - open) * _Vignette_Color.a);
#endif
#ifdef HAS_VIGNETTE_MASKED
    float covered = (1 - texture(_Vignette_Mask, uv).a) * _Vignette_Color.a;
    vec3 shade = mix(vec3(1), _Vignette_Color.rgb * _Vignette_Color_Intensity, covered);
    color = mix(color, color * shade, _Vignette_Opacity);
#endif
#ifdef HAS_DISSOLVE_CONVERT
    float ahead = -(ToView * vec4(_ObjectPosition.xyz, 1)).z;
#ifdef HAS_CameraDepthTexture
    if (_DissolveConvertDepthOn > 0) ahead = AheadAt(texture(_CameraDepthTexture, uv).r);
#endif
    vec3 place = CameraPlace.xyz + (Sight.xyz + SightRight.xyz * uv.x + SightUp.xyz * uv.y) * ahead;
    float front = 10 * _DissolveConvertParams.y / max(1 - _DissolveConvertParams.y, 0.001);  // metres; in the end, everywhere
    float noise = texture(_DissolveConvertNoiseTex, uv * _DissolveConvertParams.x).r - 0.5;  // frays the front
    float beyond = distance(place, _ObjectPosition.xyz) / max(front, 0.001) - 1 + noise * 0.5;
    float rim = 1 - clamp(abs(beyond) / max(_DissolveConvertParams.z, 0.0001), 0, 1);
    color = mix(color, _DissolveConvertEdgeColor.rgb, rim * _DissolveConvertParams.w);
#endif
#ifdef HAS_BLINDNESS
    vec2 hole = _BlindnessCenter.zw * vec2(0.5625, 1) * TargetSize.xy / min(TargetSize.x, TargetSize.y);  // is meant for 16 : 9
    vec2 fromEye = clamp((uv - 0.5) * hole * sqrt(_BlindnessMaskScale) + 0.5, 0, 1);  // smaller from afar
    color *= mix(1, texture(_BlindnessMaskTex, fromEye).r, _BlindnessColorImpact);
#endif
    result = vec4(color, 1);
#ifdef HAS_UIMODEL  // around a character in a panel the panel shows
    result.a = texture(_InputTexture, at).a;
#endif
}
