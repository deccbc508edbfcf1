import { element, show } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { widgetSwitch, widgetSwitches } from '../../../stream/overlay-projects/layout-record.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetId,
} from '../../../stream/overlay-projects/widget-placement.ts'
import type { PreviewStatus, ProjectDraft } from '../../../stream/overlay-widgets/preview-messages.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { createPreviewFrame, layerOf } from '../../../stream/overlay-widgets/window/index.ts'
import { applyStreamDesign } from '../../../stream/stream-design/apply-stream-design.ts'
import { normalizeStreamDesign } from '../../../stream/stream-design/stream-design.ts'
import { canvasBoxOf, type LibraryItem } from '../library-item.ts'

export interface LibraryPicture {
  readonly root: HTMLElement
  /** Shows it as the open project looks by now. */
  update(): void
  /** Plays a sample with its words, or takes the words away. */
  showSample(shown: boolean): void
}

/** So large that it can be read on a card. */
const CLOSE_UP = { xPercent: 50, yPercent: 50, widthPercent: 84, opacity: 1 }
const widths: Partial<Record<OverlayStudioWidgetId, number>> = { monthly: 50, queue: 50, poll: 50, wheel: 54, chat: 60 }

/** What stands on a card for all alerts. They make no sound there. */
const standing: Readonly<Record<string, object>> = {
  alerts: { eventType: 'Follow', title: 'Robin just followed!', senderName: 'Robin' },
  'reward-cards': { eventType: 'Reward', title: 'Sam redeemed “Next song”', senderName: 'Sam' },
}
const SECONDS = 60

/** The open project's design. Twenty pictures that move at once would cost a game its frames. */
function stillDesign({ layout }: Editing) {
  return layout.design ? normalizeStreamDesign({ ...layout.design, motion: false, seasonalScene: false }) : undefined
}

const hasSponsors = ({ assets }: Editing) => assets.some(({ sponsor }) => sponsor)

function draftOf(editing: Editing, id: OverlayStudioWidgetId): ProjectDraft {
  const { config, project, ready } = editing
  const shown = studioState(config, ready ? project.id : '', 'landscape')
  const off = Object.fromEntries(Object.values(widgetSwitches).map((name) => [name, false]))
  const own = widgetSwitch(id)
  const widthPercent = widths[id] ?? CLOSE_UP.widthPercent
  return {
    ...shown,
    ...off,
    ...(own && { [own]: true }),
    design: stillDesign(editing),
    creatorLabel: shown.creatorLabel || 'Friday night',
    ...{ hiddenWidgetIds: [], layers: [], sceneKit: undefined, hideCaptureGuides: true },
    ...(id !== 'sponsor' && { assets: [], hasSponsors: false }),
    widgets: [{ ...defaultOverlayWidgetPlacement(id, 'landscape'), ...CLOSE_UP, widthPercent }],
  }
}

/** A panel in the project's design with what the widget says, for one that has nothing to show yet. */
function createPlate({ name, preview }: LibraryItem, editing: Editing) {
  const panel = element(
    'div',
    { class: 'panel' },
    element('strong', { text: name }),
    element('span', { text: preview }),
  )
  const root = element('div', { class: 'lookFrame featureItemPlate', hidden: true }, panel)
  return {
    root,
    show(shown: boolean) {
      applyStreamDesign(root, shown ? stillDesign(editing) : undefined)
      show(root, shown)
    },
  }
}

/** A widget as viewers see it, in the look of the creator's open project. It loads once it is scrolled into view. */
function createWidgetPicture(
  id: OverlayStudioWidgetId,
  item: LibraryItem,
  overlayOrigin: string,
  editing: Editing,
): LibraryPicture {
  const words = element('p', { class: 'featureItemSample', text: item.preview, hidden: true })
  const plate = createPlate(item, editing)
  let ready = false

  function hasContent({ visibility, bounds }: PreviewStatus): boolean {
    if (id === 'sponsor') return hasSponsors(editing)
    // Without a fundraiser, or without anybody in the crowd, they are there and empty.
    if (id === 'charity' || id === 'tavrins') return bounds[id] !== undefined
    return visibility[id] !== false
  }

  function heard(status: PreviewStatus): void {
    const wasReady = ready
    ready = status.state === 'ready'
    if (ready && !wasReady) play()
    plate.show(ready && !hasContent(status))
  }
  const frame = createPreviewFrame(overlayOrigin, heard)

  /** What only shows when something happens. */
  function play(): void {
    const alert = standing[item.id]
    const still = { platform: 'Twitch', durationSeconds: SECONDS, volume: 0 }
    frame.tell({ type: 'qiv-project-test', kind: id, ...(alert && { alert: { ...alert, ...still } }) })
  }

  return {
    root: element('div', { class: 'featureItemPicture' }, frame.root, plate.root, words),
    update() {
      const project = editing.ready ? editing.project.id : 'live'
      frame.show({ project, format: 'landscape', only: layerOf(id), draft: () => draftOf(editing, id) })
    },
    showSample(shown) {
      show(words, shown)
      if (shown) play()
    },
  }
}

/** What has no place on stream is shown by what it does. */
function createWordPicture(item: LibraryItem, editing: Editing): LibraryPicture {
  const words = element('p', { class: 'featureItemSample', text: item.description, hidden: true })
  const plate = createPlate(item, editing)
  return {
    root: element('div', { class: 'featureItemPicture' }, plate.root, words),
    update: () => plate.show(true),
    showSample: (shown) => show(words, shown),
  }
}

export function createLibraryPicture(item: LibraryItem, overlayOrigin: string, editing: Editing): LibraryPicture {
  const id = canvasBoxOf(item)
  return id ? createWidgetPicture(id, item, overlayOrigin, editing) : createWordPicture(item, editing)
}
