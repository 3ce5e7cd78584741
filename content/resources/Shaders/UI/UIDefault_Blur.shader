{"name": "UI/UIDefault_Blur", "passCount": 1, "properties": ["_MainTex"]}
