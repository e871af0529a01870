{"name": "Hidden/HizDepthBlit", "passes": [{"name": "Blit"}]}
