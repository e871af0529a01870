{"name": "Video/Composite", "passes": [{"name": "Compose"}], "properties": [{"name": "_MainTex"}]}
