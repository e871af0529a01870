{"name": "UI/DamageNumber", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [{"name": "_MainTex"}]}
