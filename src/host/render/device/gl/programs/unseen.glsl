// What shows nothing of its own on this device.
#pragma draws Velmara Shaders/Cloudscape/Cloudscape
#pragma draws Velmara Shaders/CloudSea/RayMarchingClouds
#pragma draws Unlit/OcclusionQuery
#pragma draws UI/Avatar : grabPass
