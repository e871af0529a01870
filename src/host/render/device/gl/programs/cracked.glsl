// The screen as a broken pane: every splinter shows its part of the picture a little beside its place.
//! draws Screen/Cracked
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _MainTex black

uniform sampler2D _MainTex;

#ifdef VERTEX
out vec4 clip;

void main()
{
    clip = gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
}
#else
in vec4 clip;
out vec4 result;

vec2 Scatter(vec2 cell)
{
    return fract(sin(vec2(dot(cell, vec2(127.1, 311.7)), dot(cell, vec2(269.5, 183.3)))) * 43758.5453);
}

void main()
{
    vec2 at = clip.xy / clip.w * 0.5 + 0.5, blow = vec2(0.5, 0.55);
    vec2 way = (at - blow) * vec2(TargetSize.x * TargetSize.w, 1);
    vec2 place = vec2(log(length(way) + 0.04) * 1.6, atan(way.y, way.x) * 11 / 6.2832) + 20;  // splinters around the blow
    vec2 splinter;
    float nearest = 9, second = 9;
    for (int i = 0; i < 9; ++i) {
        vec2 cell = floor(place) + vec2(i % 3, i / 3) - 1;
        vec2 turn = vec2(cell.x, 14.5 + mod(cell.y - 14.5, 11));  // the last ones touch the first
        float away = distance(place, cell + 0.15 + 0.7 * Scatter(turn));
        second = min(second, max(away, nearest));
        if (away < nearest) nearest = away, splinter = turn;
    }
    vec2 shift = (Scatter(splinter + 7) - 0.5) * 0.06;
    float edge = clamp((second - nearest) * 14, 0, 1);
    vec3 seen = texture(_MainTex, clamp(at + shift, 0, 1)).rgb * (0.85 + 0.3 * Scatter(splinter).x);
    result = vec4(mix(vec3(0.9, 0.95, 1), seen, edge), 1);
}
#endif
