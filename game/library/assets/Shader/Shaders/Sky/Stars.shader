{"name": "Sky/Starry", "renderQueue": 2485, "passes": [{"name": "DEFAULT"}], "properties": [{"name": "_MainTex", "texture": "white"}]}
