{"properties": ["_WaveParams", "_Centre", "_Force", "_Shape", "_DeltaTime"]}
