/** The page's script lies where TikTok's does, since the assistant only uses bundles that were reviewed. */
export const LIVE_BUNDLE = '/obj/tiktok-web-tx/tiktok/webapp/live/static/js/main.0a1b2c3d4e.js'
