{"properties": ["_Color"]}
