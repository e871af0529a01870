// Shows the reflected scene at its place on the screen.
#pragma draws Velmara Shaders/SceneProp/SceneMirror
#pragma draws Velmara Shaders/SceneProp/HighQuality*
#pragma unset _MainTex gray

values {
    vec4 _Offset;
};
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

void main()
{
    vec2 at = clip.xy / clip.w * 0.5 + 0.5;
    result = vec4(texture(_MainTex, at + _Offset.xy).rgb, 1);
}
#endif
