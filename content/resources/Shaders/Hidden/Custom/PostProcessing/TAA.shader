{"name": "Hidden/Custom/PostProcessing/TAA", "passCount": 1, "properties": ["_NonJitteredVP", "_PreviousVP", "_InvVP", "_Jitter", "_HistoryTex", "_IgnoreHistory"]}
