/** Below it lies one "Alerts & Giveaways" browser source a project; `?format=` says in which of its two formats. */
export const ALERTS_PAGE = '/browser/alerts-giveaways/'
