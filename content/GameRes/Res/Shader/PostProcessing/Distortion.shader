{"properties": ["_NoiseTex"]}
