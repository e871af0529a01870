{"name": "UI/Frosted", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [{"name": "_MainTex"}, {"name": "_BlurTex"}]}
