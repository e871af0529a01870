// Paints make-up into the pictures of a face: its colours, and its bumps. The alpha of each mask says where there is any.
//! draws Character/FacialMerge
//! when _BEARD_ON
//! when _LEFT_RIGHT_ON
//! when _MERGE_TWO_FACE
//! when _DecalTex
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _MainTex white
//! unset _BumpMap bump
//! unset _MainColor 1 1 1 1
//! unset _EyeMakeUpMask transparent
//! unset _EyeMakeUpMask2 transparent
//! unset _EyeMakeUpRightMask transparent
//! unset _EyeMakeUpRightMask2 transparent
//! unset _EyeLineMask transparent
//! unset _EyeLineMask2 transparent
//! unset _EyeLineRightMask transparent
//! unset _EyeLineRightMask2 transparent
//! unset _BlushMask transparent
//! unset _BlushMask2 transparent
//! unset _LipMask transparent
//! unset _LipMask2 transparent
//! unset _FaceShapeAlbedoTex transparent
//! unset _FaceShapeAlbedoTex2 transparent
//! unset _EyeLidNormalTex bump
//! unset _EyeLidNormalTex2 bump
//! unset _FaceShapeNormalTex bump
//! unset _FaceShapeNormalTex2 bump
//! unset _LipNormalTex bump

layout(std140) uniform Values {
    vec4 _MainColor, _EyeLineColor, _EyeLineRightColor, _BlushColor;
    vec4 _EyeMakeUpHSV, _EyeMakeUpRightHSV, _BeardHSV, _LipHSV;  // hue, saturation, value, strength
    float _FaceShapeAlbedoDepth, _EyeLidDepth, _FaceShapeNormalDepth, _LipNormalDepth;
    float _InterpolateFactor;  // towards a second face
};
uniform sampler2D _MainTex, _BumpMap, _DecalTex, _FaceShapeAlbedoTex, _FaceShapeAlbedoTex2;
uniform sampler2D _EyeMakeUpMask, _EyeMakeUpMask2, _EyeMakeUpRightMask, _EyeMakeUpRightMask2;
uniform sampler2D _EyeLineMask, _EyeLineMask2, _EyeLineRightMask, _EyeLineRightMask2;
uniform sampler2D _BlushMask, _BlushMask2, _LipMask, _LipMask2;
uniform sampler2D _EyeLidNormalTex, _EyeLidNormalTex2, _FaceShapeNormalTex, _FaceShapeNormalTex2, _LipNormalTex;

vec4 OfHsv(vec4 hsv)
{
    return vec4(OfHsv(hsv.xyz), hsv.w);
}

void Paint(inout vec3 face, float mask, vec4 color)
{
    face = mix(face, color.rgb, mask * color.a);
}

vec4 Merged(sampler2D own, sampler2D second)
{
#ifdef HAS_MERGE_TWO_FACE
    return mix(texture(own, uv), texture(second, uv), _InterpolateFactor);
#else
    return texture(own, uv);
#endif
}

float Mask(sampler2D own, sampler2D second)
{
    return Merged(own, second).a;
}

void main()
{
#if PASS == 0
    vec3 face = texture(_MainTex, uv).rgb * _MainColor.rgb;
    vec4 shape = Merged(_FaceShapeAlbedoTex, _FaceShapeAlbedoTex2);
    Paint(face, shape.a, vec4(shape.rgb, _FaceShapeAlbedoDepth));
#ifdef HAS_BEARD_ON
    Paint(face, Mask(_BlushMask, _BlushMask2), OfHsv(_BeardHSV));
#else
    Paint(face, Mask(_BlushMask, _BlushMask2), _BlushColor);
#endif
    Paint(face, Mask(_LipMask, _LipMask2), OfHsv(_LipHSV));
    Paint(face, Mask(_EyeMakeUpMask, _EyeMakeUpMask2), OfHsv(_EyeMakeUpHSV));
    Paint(face, Mask(_EyeLineMask, _EyeLineMask2), _EyeLineColor);
#ifdef HAS_LEFT_RIGHT_ON
    Paint(face, Mask(_EyeMakeUpRightMask, _EyeMakeUpRightMask2), OfHsv(_EyeMakeUpRightHSV));
    Paint(face, Mask(_EyeLineRightMask, _EyeLineRightMask2), _EyeLineRightColor);
#endif
#ifdef HAS_DecalTex
    vec4 decal = texture(_DecalTex, uv);
    Paint(face, decal.a, vec4(decal.rgb, 1));
#endif
    result = vec4(face, 1);
#else
    vec3 bumps = texture(_BumpMap, uv).xyz;
    bumps.xy += (Merged(_EyeLidNormalTex, _EyeLidNormalTex2).xy - 0.5) * _EyeLidDepth + (texture(_LipNormalTex, uv).xy - 0.5) * _LipNormalDepth +
                (Merged(_FaceShapeNormalTex, _FaceShapeNormalTex2).xy - 0.5) * _FaceShapeNormalDepth;
    result = vec4(bumps, 1);
#endif
}
