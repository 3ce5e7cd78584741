{"properties": ["_MainTex", "_Alpha"]}
