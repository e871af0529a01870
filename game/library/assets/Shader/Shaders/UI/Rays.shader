{"name": "UI/Rays", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_UIGodrayTex"}, {"name": "_UIGodrayBlendTex"}]}
