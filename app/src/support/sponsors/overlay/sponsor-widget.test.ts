/*
 * Drives a preview of the sponsor widget through window messages and reads the drawn name after
 * each one.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { sponsorWidget } from './sponsor-widget.ts'

const names = ['Tea', 'Hats', 'Games']
const idOf = (name: string) => `0000000000000000000${names.indexOf(name)}`

test('a preview shows the sponsor that is being edited, whoever’s turn it is', () => {
  const assets = names.map((name) => ({
    id: idOf(name),
    fileName: `${idOf(name)}.png`,
    mimeType: 'image/png',
    sponsor: true,
    sponsorBanner: { composed: true, name },
  }))
  const widget = sponsorWidget.create({
    format: 'landscape',
    width: 1920,
    height: 1080,
    canvas: document.body,
    preview: true,
  })
  const project = studioState(normalizeOverlayStudioConfig({ assets }), 'live', 'landscape')
  widget.update({ ...project, widgets: [defaultOverlayWidgetPlacement('sponsor', 'landscape')] })
  widget.show({ modules: [{ id: 'sponsors', enabled: true, revision: '1', changedAt: null }] })
  // The name is read straight after the dispatch, so the widget has to redraw before dispatchEvent
  // returns; its timer would come too late.
  const shownAfter = (data: object) => {
    dispatchEvent(new MessageEvent('message', { source: window, origin: 'null', data }))
    return document.querySelector('.sponsorName')?.textContent
  }
  const edit = (name: string) => shownAfter({ type: 'qiv-project-placements', sponsorPreviewId: idOf(name) })
  expect(names.map(edit)).toEqual(names)
  expect(edit('Hats')).toBe('Hats')
  // Choosing another sponsor has set the offset back to 0, and this message adds 1: from Hats,
  // second in the list, the turn passes to Games, the third.
  expect(shownAfter({ type: 'qiv-sponsor-next' })).toBe('Games')
  // None of these sponsors has a code, and an empty code leaves the whole block with these words
  // out of the banner.
  expect(document.body.textContent).not.toContain('Use code')
  widget.dispose()
})
