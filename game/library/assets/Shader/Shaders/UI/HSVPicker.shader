{"name": "UI/HSVPicker", "renderQueue": 3000, "passes": [{"name": "DEFAULT"}], "properties": [
    {"name": "_MainTex"}, {"name": "_Hue"}, {"name": "_Saturation"}, {"name": "_HueSaturateRange"}, {"name": "_VueRange"}]}
