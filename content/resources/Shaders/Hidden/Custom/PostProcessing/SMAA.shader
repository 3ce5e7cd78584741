{"name": "Hidden/Custom/PostProcessing/SMAA", "passCount": 3, "properties": ["_MainTex", "_BlendTex"]}
