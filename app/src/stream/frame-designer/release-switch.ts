/** The frame designer on this computer is left out of this release. It is fixed when the app is built, never by a setting. */
export const LOCAL_DESIGN_RELEASE_ENABLED: boolean = false
