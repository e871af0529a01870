{"name": "UI/PaintBrush", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_BrushTex"}, {"name": "_Color"}, {"name": "_Size"}, {"name": "_UV"}]}
