{"name": "Hidden/Vj/ColorGrading", "passCount": 1, "properties": ["_Lut2D_Params", "_Lut2D"]}
