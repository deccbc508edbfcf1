/** The element of a served page that holds the data its script starts with. */
export const PAGE_DATA_ID = 'qiv-page-data'

/** Where pages load their built scripts, worklets, style sheets and typefaces from. */
export const PAGE_FILES = '/page/'
