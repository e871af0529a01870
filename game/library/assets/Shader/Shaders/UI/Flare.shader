{"name": "UI/Flare", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_MaskTex"}, {"name": "_MaskTex_ST"}]}
