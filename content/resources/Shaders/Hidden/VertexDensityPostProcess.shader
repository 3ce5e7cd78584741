{"name": "Hidden/VertexDensityPostProcess", "passCount": 1, "properties": ["_DensityColor"]}
