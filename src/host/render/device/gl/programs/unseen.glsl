// What shows nothing of its own on this device.
#pragma draws Unlit/OcclusionQuery
#pragma draws UI/Avatar : grabPass
