{"name": "UI/PuzzleMask", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_MainTex", "texture": "white"}, {"name": "_MaskTex", "texture": "black"}, {"name": "_MaskPass"}]}
