{"name": "UI/MiniMap", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [{"name": "_MainTex"}]}
