{"name": "CustomFilter/VHS", "passCount": 1, "properties": ["_ScanPower"]}
