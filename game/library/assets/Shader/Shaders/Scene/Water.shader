{"name": "Scene/Water", "renderQueue": 3000, "passes": [{"name": "FORWARD"}], "properties": [{"name": "_Color", "vector": [1, 1, 1, 1]}]}
