import type { OverlayAnswer, OverlayRouter } from '../../../base/core/main/index.ts'
import { overlayPage } from '../../../base/overlay-server/main/index.ts'
import { OLDER_ADDRESS } from '../../overlay-projects/project-links.ts'
import { BACKGROUND_PAGE, CREDITS_PAGE, FOREGROUND_PAGE } from '../browser-source.ts'
import { normalizeOutputPageData } from '../output-page-data.ts'
import { WIDGET_SAMPLE_PAGE } from '../widget-sample.ts'

/** One of the pages that draw a project. Without a project it draws the one that is open. */
export function outputPage(page: { title: string; script: string }, project: string | null): OverlayAnswer {
  return overlayPage({ ...page, data: normalizeOutputPageData({ project }) })
}

const background = { title: 'Background', script: 'background-page' }
const foreground = { title: 'Foreground & Sponsors', script: 'foreground-page' }
/** The foreground page shows this one in a frame. */
const credits = { title: 'Credits', script: 'credits-page' }

/** A feature's own page has it beside the fields of a widget. */
const sample = { title: 'Widget sample', script: 'widget-sample-page', data: null }

export function serveOutputPages(server: OverlayRouter): void {
  server.get(BACKGROUND_PAGE, ({ rest }) => outputPage(background, rest))
  server.get(FOREGROUND_PAGE, ({ rest }) => outputPage(foreground, rest))
  server.get(CREDITS_PAGE, ({ rest }) => outputPage(credits, rest))
  server.get(WIDGET_SAMPLE_PAGE, () => overlayPage(sample))
  server.get(OLDER_ADDRESS, ({ query }) => outputPage(foreground, query.get('project')))
}
