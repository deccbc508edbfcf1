/** What a page's document tells of a moment on the stream; its detail is the kind. A larger one has `qivSize`. */
export const MOMENT_EVENT = 'qiv-spooky-reaction'
export const LARGEST_MOMENT = 3
