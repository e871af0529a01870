// The part of a panel's background that lies behind the picture of a character.
//! draws Hidden/UIAvatarBackgroundMerge
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _MainTex black

layout(std140) uniform Values {
    vec4 _TargetUV;  // its size and the place of its middle, as parts of the background
};
uniform sampler2D _MainTex;

void main()
{
    result = texture(_MainTex, (uv - 0.5) * _TargetUV.xy + _TargetUV.zw + 0.5);
}
