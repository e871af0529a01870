// Particles, trails and what glows: a picture in a colour, added to what is there or laid over it.
//! draws Effect/*
//! draws Hidden/Effect/ParticlePolyline
//! draws Velmara Shaders/FX/*
//! draws Velmara Shaders/Util/Starry
//! fits _TintColor _SrcBlend _DstBlend
//! when _TOP_VIEW_MASK
//! when _StopsAtRoofs
//! when _SplashHeightMap
//! when _NearFade
//! when _Cutoff
//! when _DEEPCLIPON
//! when _DOUBLEDEEPCLIPON
//! when _IsMask
//! when _IsRim
//! when _Target
//! unset _MainTex white
//! unset _Maintex white
//! unset _Color 1 1 1 1
//! unset _ColorTint 1 1 1 1
//! unset _TintColor 0.5 0.5 0.5 0.5
//! unset _MainColor 1 1 1 1
//! unset _Mask white
//! unset _MaskTex white
//! unset _Intensity 1
//! unset _Bright 1
//! unset _VertexAlpha 1
//! unset _DesignAlpha 1
//! unset _Alpha 1
//! unset _Brightness 1

layout(std140) uniform Values {
    vec4 _Color, _ColorTint, _TintColor, _MainColor, _MainTex_ST, _Mask_ST;
    vec4 _AddTexColor;                            // light that is added,
    vec4 _fnl_color, _LineColor, _OutlineColor;  // and the colour of a body's rim, by the kind of effect
    vec4 _ClipRect;  // in the world; nothing without a mask
    vec4 _Target;    // where on their picture clouds begin to part
    vec4 _SplashHeightOffset, _SplashHeightScale;  // the corner of what the picture of heights covers, and 1 / its size; w: its height
    float _Intensity, _Bright, _VertexAlpha, _DesignAlpha, _Alpha, _Brightness;
    float _SunColorAmount;      // how much the sun's colour tints it
    float _MUSpeed, _MVSpeed;   // how fast `_Mask` wanders,
    float _Distortion;          // and how far it pushes the picture aside
    float _DisableClip;  // 1: the panel's mask is an old one
    float _NearFade;     // metres: what is nearer to the camera is gone, and at twice as many all is there
    float _Passable;     // 1: a door in the air that lets the player through
    float _Cutoff;       // what is thinner leaves no trace in the stencil either
};
uniform sampler2D _MainTex, _Maintex, _Mask, _MaskTex;  // a material has one of the two spellings
uniform sampler2D _CameraDepthTexture, _SplashHeightMap;

#ifdef VERTEX
out vec2 uv;
out vec3 place;
out vec4 tint;
out float rim;

void main()
{
    vec4 world = ModelToWorld() * vec4(position, 1);
#ifdef HAS_SplashHeightMap  // rain splashes where it falls, a little above the ground's own picture
    vec2 onMap = (world.xz - _SplashHeightOffset.xz) * _SplashHeightScale.xz;
    world.y = _SplashHeightOffset.y + texture(_SplashHeightMap, onMap).r * _SplashHeightScale.w + 0.03;
#endif
    gl_Position = WorldToClip * world;
    uv = uv0.xy * _MainTex_ST.xy + _MainTex_ST.zw;
    place = world.xyz;
#ifdef HAS_IsRim
    float facing = abs(dot(normalize(place - CameraPlace.xyz), WayOut(ModelToWorld())));
    rim = (1 - facing) * (1 - facing);
#endif
    tint = color * _Color * _ColorTint * _MainColor * _TintColor * 2;
    tint.rgb *= _Intensity * _Bright * mix(vec3(1), ToPicture(SunColor.rgb), _SunColorAmount);
    vec3 up = mat3(ModelToWorld()) * normal, way = world.xyz - CameraPlace.xyz;
    vec4 rim = _fnl_color + _LineColor + _OutlineColor;
    if (dot(up, up) > 0) tint.rgb = mix(tint.rgb, rim.rgb, clamp(rim.a * pow(1 - abs(dot(normalize(up), normalize(way))), 2), 0, 1));
    tint.rgb += _AddTexColor.rgb * _AddTexColor.a;
    tint.a *= _VertexAlpha * _DesignAlpha * _Alpha * _Brightness * (1 - 0.7 * _Passable);
#ifdef HAS_NearFade
    tint.a *= clamp(distance(place, CameraPlace.xyz) / _NearFade - 1, 0, 1);
#endif
}
#else
in vec2 uv;
in vec3 place;
in vec4 tint;
in float rim;
out vec4 result;

void main()
{
#if defined(HAS_DEEPCLIPON) || defined(HAS_DOUBLEDEEPCLIPON) || defined(HAS_IsMask)  // in a picture of its own, without the scene
    if (AheadAt(texture(_CameraDepthTexture, gl_FragCoord.xy * TargetSize.zw).r) * gl_FragCoord.w < 0.999) discard;
#endif
    if (_DisableClip == 0 && IsCutAway(_ClipRect, place.xy)) discard;
#if defined(HAS_TOP_VIEW_MASK) && defined(HAS_StopsAtRoofs)
    if (UnderRoof(place) > 0.1) discard;
#endif
    float mask = texture(_Mask, uv * _Mask_ST.xy + _Mask_ST.zw + vec2(_MUSpeed, _MVSpeed) * Clock.x).r;
    vec2 at = uv + (mask - 0.5) * _Distortion;
    vec4 picture = texture(_MainTex, at) * texture(_Maintex, at) * vec4(1, 1, 1, mask * texture(_MaskTex, uv).r);
#ifdef HAS_Target
    picture.a *= smoothstep(0.1, 0.5, distance(uv, _Target.xy));
#endif
#ifdef HAS_Cutoff
    if (picture.a < _Cutoff) discard;
#endif
#ifdef HAS_IsRim  // only its edge glows
    picture.rgb *= rim;
#endif
    result = Shown(picture * tint + vec4(0, 0, 0, (Grid() - 0.5) / 255));  // a faint glow over the whole picture has no steps
}
#endif
