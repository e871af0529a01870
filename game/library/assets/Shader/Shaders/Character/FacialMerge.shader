{"name": "Character/FacialMerge", "passes": [{"name": "Albedo"}, {"name": "Normal"}], "properties": [
    {"name": "_MainTex", "texture": "white"}, {"name": "_BumpMap", "texture": "bump"}, {"name": "_MainColor", "vector": [1, 1, 1, 1]}]}
