{"name": "UI/TopLogo", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_MainTex"}, {"name": "_ImgTex"}, {"name": "_ZTest"}]}
