// A triangle in a mask, white on black.
//! draws Hidden/Velmara Shaders/Util/Dynamic Mask
//! unset _ZTest 8
//! unset _ZWrite 0

layout(std140) uniform Values {
    vec4 _PointA, _PointB, _PointC;  // as parts of the picture
};

float Side(vec4 from, vec4 to)
{
    vec2 way = to.xy - from.xy, here = uv - from.xy;
    float side = way.x * here.y - way.y * here.x;
    return abs(side) < 1e-6 ? 0 : sign(side);  // on the edge, however the device rounds
}

void main()
{
    vec3 sides = vec3(Side(_PointA, _PointB), Side(_PointB, _PointC), Side(_PointC, _PointA));
    if (abs(dot(sides, vec3(1))) < max(dot(sides, sides), 1)) discard;  // an edge belongs to it: several build a shape
    result = vec4(1);
}
