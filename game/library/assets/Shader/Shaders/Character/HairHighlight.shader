{"name": "Character/HairHighlight", "renderQueue": 3100, "passes": [{"name": "FORWARD", "tag": "ForwardBase"}],
 "properties": [{"name": "_AreaColor", "vector": [1, 1, 1, 0]}, {"name": "_DyeMaskRange", "vector": [0, 1, 0.02, 0]},
                {"name": "_MaxAlpha", "number": 1}, {"name": "_CurBlinkSpeed", "number": 2}, {"name": "_ColorMask", "number": 14}]}
