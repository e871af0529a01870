{"name": "UI/Fabric", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_MainTex", "texture": "white"}, {"name": "_Rect", "vector": [0, 0, 1, 1]}, {"name": "_Offset"}, {"name": "_Wind", "number": 12}]}
