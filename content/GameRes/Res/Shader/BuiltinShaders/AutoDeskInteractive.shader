{"renderQueue": 2000, "properties": ["_MainTex", "_Color", "_BumpMap", "_MetallicGlossMap"]}
