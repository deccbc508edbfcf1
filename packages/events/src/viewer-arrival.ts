/** What TikTok chat holds when a viewer arrives. Anybody may write the same words elsewhere. */
export function isViewerArrival({ platform, message }: { platform: string; message: string }): boolean {
  return platform === 'tiktok' && message === '[QIV_VIEWER_JOIN]'
}
