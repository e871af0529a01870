// What shows nothing of its own on this device.
//! draws Unlit/OcclusionQuery
//! draws UI/Avatar : grabPass
//! draws Velmara Shaders/Character/SeparableSubsurfaceScatter : FullAcross
