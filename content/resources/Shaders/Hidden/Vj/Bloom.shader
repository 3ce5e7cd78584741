{"name": "Hidden/Vj/Bloom", "passCount": 9, "properties": ["_AutoExposureTex", "_SampleScale", "_Threshold", "_Params", "_BloomTex"]}
