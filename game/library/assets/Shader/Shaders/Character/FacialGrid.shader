{"name": "Character/FacialGrid", "renderQueue": 3000, "passes": [{"name": "FORWARD", "tag": "ForwardBase"}], "properties": [
    {"name": "_FacialTouchParams"}, {"name": "_FacialTouchFlowParams"}, {"name": "_FacialTouchPos"}]}
