import { platformNames } from '../../../base/core/platforms.ts'
import { element, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { samplePlatform } from '../../../chat/chat-readers/chat-platforms.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { widgetSwitch, widgetSwitches } from '../../../stream/overlay-projects/layout-record.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetId,
} from '../../../stream/overlay-projects/widget-placement.ts'
import type { PreviewStatus, ProjectDraft } from '../../../stream/overlay-widgets/preview-messages.ts'
import { type StudioState, studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { createPreviewFrame } from '../../../stream/overlay-widgets/window/index.ts'
import { applyStreamDesign } from '../../../stream/stream-design/apply-stream-design.ts'
import { normalizeStreamDesign, streamDesignForCollection } from '../../../stream/stream-design/stream-design.ts'
import { canvasBoxOf, type LibraryItem, type LibraryWidget } from '../library-item.ts'
import { sponsorSample } from '../sponsor-sample.ts'
import { createVignette } from './feature-vignettes.ts'

type PictureShell = Pick<Shell, 'settings' | 'status'>

export interface LibraryPicture {
  readonly root: HTMLElement
  /** Shows it as the open project looks by now. */
  update(): void
  /** Plays a sample with its words, or takes the words away. */
  showSample(shown: boolean): void
}

/** So large that it can be read on a card. */
const CLOSE_UP = { xPercent: 50, yPercent: 50, widthPercent: 84, opacity: 1 }
const widths: Partial<Record<OverlayStudioWidgetId, number>> = { queue: 50, poll: 50, chat: 60, tavrins: 32 }
/** What stays small in any box is seen from nearer by. */
const nearness: Partial<Record<OverlayStudioWidgetId, number>> = {
  queue: 1.4,
  poll: 1.7,
  chat: 1.5,
  tavrins: 2.8,
  entry: 1.4,
  credits: 1.5,
}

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

/** What a widget would show once something has happened, where nothing has yet. */
function samplesFor(id: OverlayStudioWidgetId, { assets, ...shown }: StudioState): ProjectDraft {
  const sponsors = assets.filter(({ sponsor }) => sponsor)
  return {
    assets: id !== 'sponsor' ? [] : sponsors.length > 0 ? sponsors : [sponsorSample],
    creatorLabel: shown.creatorLabel || 'Friday night',
    goalCurrent: shown.goalCurrent || Math.round(shown.goalTarget * 0.72),
    charityCurrent: shown.charityCurrent || 640,
    charityTarget: shown.charityTarget || 1000,
  }
}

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
    ...samplesFor(id, shown),
    design: stillDesign(editing),
    ...{ hiddenWidgetIds: [], layers: [], sceneKit: undefined, hideCaptureGuides: true, still: true },
    widgets: [{ ...defaultOverlayWidgetPlacement(id, 'landscape'), ...CLOSE_UP, widthPercent }],
  }
}

/** A widget as viewers see it, in the look of the creator's open project. It lives only while it is in sight. */
function createWidgetPicture(
  item: LibraryWidget,
  { settings, status }: PictureShell,
  editing: Editing,
): LibraryPicture {
  const id = canvasBoxOf(item)
  const words = element('p', { class: 'featureItemSample', text: item.preview, hidden: true })
  let ready = false
  let over = false

  /** What only shows when something happens is played again once it is over. */
  function heard({ state, visibility }: PreviewStatus): void {
    const [wasReady, wasOver] = [ready, over]
    ready = state === 'ready'
    over = ready && visibility[id] === false
    if ((ready && !wasReady) || (over && !wasOver)) play()
  }
  const frame = createPreviewFrame(settings.overlayOrigin, heard, { restsUnseen: true })
  frame.root.style.setProperty('--nearness', String(nearness[id] ?? 1))

  function play(): void {
    const alert = standing[item.id]
    const still = { platform: platformNames[samplePlatform(status.current)], durationSeconds: SECONDS, volume: 0 }
    frame.tell({
      type: 'qiv-project-test',
      kind: id,
      seconds: SECONDS,
      ...(alert && { alert: { ...alert, ...still } }),
    })
  }

  return {
    root: element('div', { class: 'featureItemPicture' }, frame.root, words),
    update() {
      const project = editing.ready ? editing.project.id : 'live'
      frame.show({
        project,
        format: 'landscape',
        only: item.sharedSource,
        draft: () => ({ ...draftOf(editing, id), samplePlatform: samplePlatform(status.current) }),
      })
    },
    showSample(shown) {
      show(words, shown)
      if (shown) play()
    },
  }
}

const frost = streamDesignForCollection('arctic-glass')

/** What has no place on stream is shown at work, or else by what it does, on a panel in a design. */
function createFeaturePicture(item: LibraryItem, editing: Editing): LibraryPicture {
  const vignette = createVignette(item.id)
  const words = element('p', { class: 'featureItemSample', text: item.description, hidden: true })
  const plate = element(
    'div',
    { class: 'lookFrame featureItemPlate' },
    element('div', { class: 'panel' }, element('span', { text: item.preview })),
  )
  return {
    root: element('div', { class: 'featureItemPicture' }, vignette ?? plate, words),
    update: () => applyStreamDesign(plate, item.future ? frost : stillDesign(editing)),
    showSample: (shown) => show(words, shown),
  }
}

export function createLibraryPicture(item: LibraryItem, shell: PictureShell, editing: Editing): LibraryPicture {
  if (item.kind === 'Widgets') return createWidgetPicture(item, shell, editing)
  return createFeaturePicture(item, editing)
}
