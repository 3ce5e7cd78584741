{"name": "Hidden/Vj/Vignette", "passCount": 1, "properties": ["_Vignette_Settings"]}
