/** The element of a served page that holds the data its script starts with. */
export const PAGE_DATA_ID = 'qiv-page-data'
