// A picture in other colours, such as a photograph in a style.
//! draws Utils/Lut Shader
//! unset _ZTest 8
//! unset _ZWrite 0
//! unset _MainTex black

uniform sampler2D _MainTex, _LutTexture;

void main()
{
    vec2 size = vec2(textureSize(_LutTexture, 0));
    vec4 color = texture(_MainTex, uv);
    result = vec4(LookUp(_LutTexture, color.rgb, vec3(1 / size, size.y - 1)), color.a);
}
