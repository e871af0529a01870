// What shows nothing of its own on this device.
//! draws Unlit/OcclusionQuery
//! draws Velmara Shaders/Util/SimpleTransparent
//! draws UI/Avatar : grabPass
//! draws Velmara Shaders/Character/SeparableSubsurfaceScatter : FullAcross
