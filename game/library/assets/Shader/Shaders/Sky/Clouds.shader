{"name": "Sky/Clouds", "renderQueue": 2490, "passes": [{"name": "DEFAULT"}], "properties": [{"name": "_CloudMap", "texture": "black"}]}
