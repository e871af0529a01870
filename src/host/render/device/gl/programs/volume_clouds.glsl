// A box full of clouds. First its light is gathered along the sight into the smaller picture _CloudRenderTarget, as far as the
// scene lets one see; then the box shows that picture in the scene.
//! draws Velmara Shaders/Cloudscape/Cloudscape
//! when _DISTANCE_FIELD_TEST_ON
//! when _ShapeTex
//! unset _SrcBlend 1
//! unset _DstBlend 10
//! unset _ZWrite 0
//! unset _Density 1
//! unset _ScatterColor 1 1 1 1
//! unset _AmbientColor 1 1 1 1
//! unset _CloudAmbient 1 1 1 1

layout(std140) uniform Values {
    vec4 _ShapeScale, _ShapeTranslation;
    vec4 _CloudAmbient;                 // of all clouds in this weather
    vec4 _ScatterColor, _AmbientColor;  // of the light of the sun, and of that from all sides
    float _Density, _ViewDistance;
    float _EmptyDepthTexture;  // 1: of a portrait, before which nothing of the scene stands
};
uniform sampler2D _CloudRenderTarget;
uniform sampler2D _CameraDepthTexture, _ShapeTex;

#ifdef VERTEX
out vec3 place;
flat out mat4 toBox;

void main()
{
    toBox = inverse(ModelToWorld());
    vec3 eye = abs((toBox * vec4(CameraPlace.xyz, 1)).xyz);
    bool isInside = max(eye.x, max(eye.y, eye.z)) < 0.5;  // then its far sides are seen from there, before all that stands in it
    vec4 world = ModelToWorld() * vec4(isInside ? -position : position, 1);
    place = world.xyz;
    gl_Position = WorldToClip * world;
    if (isInside) gl_Position.z = -0.99 * gl_Position.w;
#ifdef HAS_DISTANCE_FIELD_TEST_ON
    gl_Position = vec4(2, 2, 2, 1);  // the coarse search for the first cloud isn't needed
#endif
}
#else
in vec3 place;
flat in mat4 toBox;
out vec4 result;

/// Soft heaps, denser in the middle of the box. The shape's slices lie one above the other in its picture.
float CloudAt(vec3 world, vec3 box)
{
    vec3 at = world + _ShapeTranslation.xyz;
#ifdef HAS_ShapeTex
    vec2 size = vec2(textureSize(_ShapeTex, 0));
    vec3 part = at * _ShapeScale.xyz;
    float count = max(round(size.y / size.x), 1), slice = clamp(part.y, 0, 1) * (count - 1);
    vec2 low = vec2(fract(part.x), (floor(slice) + clamp(fract(part.z), 0.01, 0.99)) / count);
    float shape = mix(texture(_ShapeTex, low).r, texture(_ShapeTex, low + vec2(0, 1 / count)).r, fract(slice));
#else
    vec3 wave = at * 0.03;
    float shape = dot(sin(wave), cos(wave.yzx)) * 0.5 + dot(sin(wave * 2.7 + 1), cos(wave.zxy * 2.3)) * 0.25 +
                  dot(sin(wave * 6.1), cos(wave.yzx * 5.3)) * 0.12;
#endif
    vec3 edge = 1 - pow(abs(box) * 2, vec3(3));
    return clamp(shape + min(edge.x, min(edge.y, edge.z)) * 1.5 - 1, 0, 1);
}

void main()
{
    vec2 uv = gl_FragCoord.xy * TargetSize.zw;
    if (textureSize(_CloudRenderTarget, 0).x > 1) {  // while it is drawn into, a single black pixel stands for it
        vec4 cloud = vec4(0);  // the mean of 4 x 4 pixels, since each is lit by few steps
        for (int i = 0; i < 16; ++i)
            cloud += texture(_CloudRenderTarget, uv + (vec2(i % 4, i / 4) - 1.5) / vec2(textureSize(_CloudRenderTarget, 0))) / 16;
        result = vec4(cloud.rgb - (1 - cloud.a), cloud.a);  // without the white before which it was drawn
        return;
    }

    vec3 way = WayTo(uv, max(texture(_CameraDepthTexture, uv).r, _EmptyDepthTexture));
    vec3 from = (toBox * vec4(CameraPlace.xyz, 1)).xyz, along = mat3(toBox) * way;
    vec3 a = (-0.5 - from) / along, b = (0.5 - from) / along, entries = min(a, b), exits = max(a, b);
    float entry = max(max(entries.x, max(entries.y, entries.z)), 0), exit = min(min(exits.x, min(exits.y, exits.z)), 1);

    const int Steps = 14;
    float step = (exit - entry) / float(Steps), metres = step * length(way);
    float chance = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715))));
    float open = 1, light = 0;
    for (int i = 0; i < Steps && step > 0; ++i) {
        float at = entry + (float(i) + chance) * step;
        vec3 world = CameraPlace.xyz + way * at, box = from + along * at;
        float cloud = CloudAt(world, box);
        if (cloud <= 0) continue;
        float above = CloudAt(world + ToSun.xyz * 8, box + mat3(toBox) * ToSun.xyz * 8);
        float taken = 1 - exp(-cloud * _Density * metres * 0.08);
        light += open * taken * exp(-above * 1.3);
        open *= 1 - taken;
    }
    float far = _ViewDistance > 0 ? clamp(2 - 2 * entry * length(way) / _ViewDistance, 0, 1) : 1;
    float whole = (1 - open) * far;
    vec3 sun = SunColor.rgb * _ScatterColor.rgb * light * far, sides = SkyLight.rgb * _AmbientColor.rgb * whole;
    vec4 fog = FogInSky(way * entry);
    vec3 white = vec3(0.95, 0.97, 1.08) * (0.5 + 0.5 * min(dot(_CloudAmbient.rgb, vec3(0.5)), 1));  // the world's grading is warm
    result = vec4(mix(Lit(white, (sun + sides) / max(whole, 0.001)), fog.rgb, fog.a) * whole, whole);
}
#endif
