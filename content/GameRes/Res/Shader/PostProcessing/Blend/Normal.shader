{"properties": ["_BaseColor", "_Center", "_TGradient", "_IsUpdown", "_Opacity"]}
