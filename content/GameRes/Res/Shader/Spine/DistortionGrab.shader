{"properties": ["_MaskTex", "_DistortStrength", "_DistortVelocity", "_OffsetTime"]}
