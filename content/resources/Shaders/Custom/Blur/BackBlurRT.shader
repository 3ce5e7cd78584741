{"name": "Custom/Blur/BackBlurRT", "passCount": 2, "properties": ["_Size"]}
