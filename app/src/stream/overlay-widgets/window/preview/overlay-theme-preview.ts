import './overlay-theme-preview.css'
import { counted } from '../../../../base/core/counted.ts'
import {
  createButton,
  createChoiceField,
  createField,
  createSelect,
  createSliderField,
  element,
  setFlag,
  setText,
} from '../../../../base/page-tools/window/index.ts'
import { overlayStudioThemes, type ProjectLayout } from '../../../overlay-projects/layout-record.ts'
import type { DesignWidgetId } from '../../../overlay-projects/overlay-design-proposal.ts'
import type { OverlayStudioScene } from '../../../overlay-projects/overlay-project.ts'
import type { OverlayStudioAsset } from '../../../overlay-projects/overlay-studio-asset.ts'
import { themeNames } from '../../../overlay-projects/theme-names.ts'
import { widgetLimits } from '../../../overlay-projects/widget-limits.ts'
import type { OverlayStudioWidgetId } from '../../../overlay-projects/widget-placement.ts'
import { createBorderFields } from '../../../overlay-projects/window/index.ts'
import { LookTrial, type Place } from '../../look-trial.ts'
import type { ProjectDraft } from '../../preview-messages.ts'
import { showsAsset } from '../../studio-state.ts'
import { createPreviewDialog } from './preview-dialog.ts'
import { createPreviewFrame } from './preview-frame.ts'
import { createPreviewState } from './preview-state.ts'

export interface LookPreview {
  /** The open project, as it is saved. */
  scene: OverlayStudioScene
  /** The items that it shows. */
  enabledWidgetIds: readonly OverlayStudioWidgetId[]
  widgetLabels: Partial<Record<OverlayStudioWidgetId, string>>
  assets: readonly OverlayStudioAsset[]
  accentColor: string
  /** The overlay server's. */
  origin: string
  /** Closes the dialog. */
  signal: AbortSignal
}

/** What a chosen look changes. The designs belong to other features and pass through as they are. */
export type Look = Pick<ProjectLayout, 'theme' | 'widgets'> & Record<'design' | 'goalDesign' | 'charityDesign', unknown>

const places: Readonly<Record<keyof Place, { label: string; least: number; scale: number }>> = {
  xPercent: { label: 'From left', least: 0, scale: 1 },
  yPercent: { label: 'From top', least: 0, scale: 1 },
  widthPercent: { label: 'Width', least: widgetLimits.width.least, scale: 1 },
  opacity: { label: 'Opacity', least: widgetLimits.opacity.least, scale: 100 },
}
const placeKeys = Object.keys(places) as (keyof Place)[]

/** What a project wears in place of a theme. */
const currentDesign = 'Your current design'

/** Stands on the stage, without a sound, while its box is being placed. */
const standingAlert = {
  platform: 'Twitch',
  eventType: 'Follow',
  title: 'Skyler followed!',
  senderName: 'Skyler',
  durationSeconds: 60,
  volume: 0,
}

/** Only what a look is made of: all else is drawn as it is saved. */
function draftOf(scene: OverlayStudioScene, { assets, accentColor }: LookPreview): ProjectDraft {
  const { design, goalDesign, widgets, hiddenWidgetIds, goalMetric, theme, watermarkEnabled, canvasFormat } = scene
  const sponsors = assets.filter(({ sponsor, plane }) => sponsor && plane !== 'backdrop')
  return {
    ...{ design, goalDesign, widgets, hiddenWidgetIds, goalMetric, theme },
    watermarkEnabled: watermarkEnabled === true,
    assets: [...assets],
    accentColor,
    hasSponsors: sponsors.some(showsAsset(canvasFormat)),
  }
}

/**
 * Lets the creator try another look on their project, for themselves alone. Answers the one that they apply, or nothing;
 * saving it is the caller's.
 */
export function previewOverlayTheme(input: LookPreview): Promise<Look | undefined> {
  const { scene, enabledWidgetIds, widgetLabels, origin, signal } = input
  const trial = new LookTrial(scene)
  const items = trial.items.filter((id) => enabledWidgetIds.includes(id))
  let showsCurrent = false
  let chosen: DesignWidgetId | undefined = items[0]
  let ready = false
  /** By `performance.now()`. */
  let alertUntil = 0
  const nameOf = (id: OverlayStudioWidgetId) => widgetLabels[id] ?? id

  const health = createPreviewState(() => preview.retry())
  const preview = createPreviewFrame(origin, (status) => {
    health.say(status)
    ready = status.state === 'ready'
    if (!ready) alertUntil = 0
    showMomentary()
  })
  const worn = trial.theme === '' ? [{ value: '' as const, label: currentDesign }] : []
  const theme = createChoiceField('Theme', [
    ...worn,
    ...overlayStudioThemes.map((value) => ({ value, label: themeNames[value] })),
  ])
  theme.write(trial.theme)
  theme.root.addEventListener('change', () => {
    trial.theme = theme.read()
    edited()
  })
  const item = createSelect(
    items.map((value) => ({ value, label: nameOf(value) })),
    (id) => {
      chosen = id
      loadItem()
      showMomentary()
    },
  )
  const border = createBorderFields((next) => {
    if (chosen) trial.changeBorder(chosen, next)
    edited()
  })
  const sliders = placeKeys.map((key) => {
    const { label, least, scale } = places[key]
    const field = createSliderField(label, { least, most: 100, step: 0.1, unit: '%' })
    field.root.addEventListener('input', () => {
      if (chosen) trial.move(chosen, key, field.read() / scale)
      edited()
    })
    return { key, scale, field }
  })
  const reset = createButton('Undo changes to this item', 'secondary', () => {
    if (chosen) trial.reset(chosen)
    edited()
  })
  const changes = element('ul', { class: 'lookChanges', 'aria-label': 'Changed items' })
  const words = element('p', { class: 'help', role: 'status' })
  const compare = createButton('', 'secondary', () => {
    showsCurrent = !showsCurrent
    refresh()
  })
  const apply = createButton('Apply this look', 'primary', () => dialog.close('apply'))
  const heading = element('h2', { text: 'Try a look', id: 'lookPreviewTitle' })
  const itemFields = element(
    'fieldset',
    { class: 'lookItem' },
    createField('Item', item),
    element('div', { class: 'lookPlaces' }, ...sliders.map(({ field }) => field.root)),
    border.root,
    reset,
  )
  const dialog = createPreviewDialog({
    ...{ heading, state: health.root, picture: preview.root },
    controls: [theme.root, itemFields, changes],
    foot: [words, createButton('Close', 'quiet', () => dialog.close()), compare, apply],
  })

  function loadItem(): void {
    itemFields.hidden = !chosen
    if (!chosen) return
    border.write(trial.border(chosen))
    const place = trial.place(chosen)
    for (const { key, scale, field } of sliders) field.write(Math.round(place[key] * scale * 10) / 10)
    setFlag(reset, 'disabled', trial.changesOf(chosen).length === 0)
  }

  /** An alert only shows when something happens; whoever moves its box must see it. */
  function showMomentary(): void {
    if (chosen !== 'alert' || !ready || performance.now() < alertUntil) return
    alertUntil = performance.now() + standingAlert.durationSeconds * 1000
    preview.tell({ type: 'qiv-project-test', kind: 'alert', alert: standingAlert })
  }

  function status(): string {
    if (showsCurrent) return 'Viewing your current design. Switch back to review the proposed look.'
    if (!trial.changed) return 'Choose a theme or adjust an item to compare.'
    const count = trial.changedItems.length
    const also = count > 0 ? ` with ${counted(count, 'changed item')}` : ''
    return `Viewing ${trial.theme ? themeNames[trial.theme] : currentDesign.toLowerCase()}${also}. Nothing has been saved.`
  }

  function refresh(): void {
    const shown = showsCurrent ? scene : trial.proposed()
    preview.show({ project: scene.id, format: scene.canvasFormat, draft: () => draftOf(shown, input) })
    setText(compare, showsCurrent ? 'Show proposed look' : 'Show current look')
    const rows = showsCurrent ? [] : trial.changedItems
    changes.replaceChildren(
      ...rows.map((id) => element('li', { text: `${nameOf(id)}: ${trial.changesOf(id).join(', ')}` })),
    )
    setText(words, status())
    setFlag(apply, 'disabled', showsCurrent || !trial.changed)
  }

  function edited(): void {
    showsCurrent = false
    loadItem()
    refresh()
    showMomentary()
  }

  document.body.append(dialog)
  dialog.showModal()
  edited()
  return new Promise((answer) => {
    const leave = () => dialog.close()
    signal.addEventListener('abort', leave)
    dialog.addEventListener('close', () => {
      signal.removeEventListener('abort', leave)
      dialog.remove()
      const { theme, design, goalDesign, charityDesign, widgets } = trial.proposed()
      const applied = dialog.returnValue === 'apply' && !signal.aborted
      answer(applied ? { theme, design, goalDesign, charityDesign, widgets } : undefined)
    })
    if (signal.aborted) leave()
  })
}
