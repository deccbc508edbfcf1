/** The live part of a page's answer that holds the `CrowdView`. */
export const STREAM_CROWD = 'viewerCrowd'
