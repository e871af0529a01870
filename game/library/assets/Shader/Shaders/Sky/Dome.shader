{"name": "Sky/Dome", "renderQueue": 2480, "passes": [{"name": "DEFAULT"}]}
