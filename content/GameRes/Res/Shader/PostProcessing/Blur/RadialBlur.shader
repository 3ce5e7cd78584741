{"properties": ["_SampleCount", "_Strength"]}
