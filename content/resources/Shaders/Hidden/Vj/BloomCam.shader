{"name": "Hidden/Vj/BloomCam", "passCount": 1, "properties": ["_BloomTex", "_Bloom_Settings", "_Bloom_Color"]}
