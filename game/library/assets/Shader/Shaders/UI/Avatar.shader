{"name": "UI/Avatar", "renderQueue": 3000, "passes": [{"name": "grabPass"}, {"name": "DEFAULT"}], "properties": [
    {"name": "_MainTex"}, {"name": "_SeparateAlphaTex"}, {"name": "_SoftMask"}, {"name": "_BloomTexLocal"},
    {"name": "_BlendOp"}, {"name": "_BlendOpAlpha"}, {"name": "_SrcBlend"}, {"name": "_DstBlend"},
    {"name": "_SrcBlendAlpha"}, {"name": "_DstBlendAlpha"}]}
