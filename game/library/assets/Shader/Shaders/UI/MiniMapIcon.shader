{"name": "UI/MiniMapIcon", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_MainTex"}, {"name": "_CanvasToWorld"}]}
