/** The page that shows one widget alone, to the window around it: `?widget=` and `?format=`. */
export const WIDGET_SAMPLE_PAGE = '/browser/widget-sample'

/** What the window tells it: a `config` as `STUDIO_STATE` has it, and the widget's `live` parts. */
export const WIDGET_SAMPLE_MESSAGE = 'qiv-widget-sample'
