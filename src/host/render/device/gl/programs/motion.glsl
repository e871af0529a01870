// How far things that move by themselves have come in the picture since the last frame. Alpha is 1 where there are some.
//! draws Hidden/MotionVectors
//! unset _ZWrite 0

layout(std140) uniform Values {
    mat4 _LastModelToWorld, _LastWorldToClip;
};

#ifdef VERTEX
out vec4 now, last;

#ifdef SKIN
layout(std140) uniform LastBones {
    vec4 LastBoneRows[3 * MAX_BONES];
};

mat4 LastModelToWorld()
{
    mat4 sum = mat4(0);
    for (int i = 0; i < 4; ++i) {
        int row = 3 * bones[i];
        sum += FromRows(LastBoneRows[row], LastBoneRows[row + 1], LastBoneRows[row + 2]) * boneWeights[i];
    }
    return sum;
}
#else
mat4 LastModelToWorld()
{
    return _LastModelToWorld;
}
#endif

void main()
{
    now = gl_Position = WorldToClip * (ModelToWorld() * vec4(position, 1));
    last = _LastWorldToClip * (LastModelToWorld() * vec4(position, 1));
    gl_Position.z -= 0.0001 * gl_Position.w;  // before the same thing in the scene's depth
}
#else
in vec4 now, last;
out vec4 result;

void main()
{
    result = vec4((now.xy / now.w - last.xy / last.w) * 0.5, 0, 1);
}
#endif
