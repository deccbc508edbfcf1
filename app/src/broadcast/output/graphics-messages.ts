/** What the output's page and the overlay pages in its frames say to each other. Each message names the run. */
export const GRAPHICS_READY = 'qiv-broadcast-graphics-ready'
export const GRAPHICS_FAILED = 'qiv-broadcast-graphics-failed'
/** Whether the frame's scene is on air on its canvas. */
export const GRAPHICS_ACTIVE = 'qiv-broadcast-active'

/** The main process gives the page the port through which its sound leaves. */
export const AUDIO_PORT = 'qiv-broadcast-audio-port'

export const OUTPUT_ROOT = 'qiv-broadcast-output'

/** Where the output's page finds the run's id in an overlay page's document. */
export const HANDSHAKE_RUN = 'data-run'

/** Where an overlay page gets the pictures that lie elsewhere: it says their address. */
export const OUTSIDE_PICTURE = '/outside-picture'
