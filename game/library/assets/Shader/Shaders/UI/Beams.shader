{"name": "UI/Beams", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_ShadowMap"}]}
