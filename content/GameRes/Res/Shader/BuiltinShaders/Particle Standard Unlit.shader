{"renderQueue": 3000, "properties": ["_MainTex", "_Color"]}
