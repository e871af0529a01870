{"name": "Screen/Cracked", "renderQueue": 3900, "passes": [{"name": "FORWARD"}], "properties": [{"name": "_MainTex"}]}
