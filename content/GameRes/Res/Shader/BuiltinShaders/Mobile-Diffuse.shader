{"renderQueue": 2000, "properties": ["_MainTex"]}
