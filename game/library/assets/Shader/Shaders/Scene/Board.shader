{"name": "Scene/Board", "passes": [{"name": "FORWARD"}], "properties": [
    {"name": "_MainTexDown"}, {"name": "_MainTexUp"}, {"name": "_TransitionMaskTex"}, {"name": "_YThreshold"}]}
