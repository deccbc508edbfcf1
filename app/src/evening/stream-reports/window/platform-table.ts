/*
 * Builds a table with one row per platform: a badge with its label first, then its figures in the
 * order given.
 */
import { element } from '../../../base/page-tools/window/index.ts'

export interface PlatformFigures {
  platform: string
  label: string
  /**
   * Texts that are ready to show, one for each heading and in the same order. Two headings need
   * two figures; a shorter list isn't filled up and leaves the row short.
   */
  figures: readonly string[]
}

/** A row of figures for each platform. */
export function createPlatformTable(headings: readonly string[], rows: readonly PlatformFigures[]): HTMLElement {
  const head = headings.map((text) => element('th', { class: 'number', text }))
  return element(
    'table',
    { class: 'table' },
    element('thead', {}, element('tr', {}, element('th', { text: 'Platform' }), ...head)),
    element(
      'tbody',
      {},
      ...rows.map(({ platform, label, figures }) =>
        element(
          'tr',
          {},
          element('td', {}, element('span', { class: 'badge', 'data-platform': platform, text: label })),
          ...figures.map((text) => element('td', { class: 'number', text })),
        ),
      ),
    ),
  )
}
