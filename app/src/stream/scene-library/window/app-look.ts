/*
 * Lets the creator see the app itself in the season of the design being edited. The first preview
 * remembers the look the app had; Restore puts that look back, and Keep forgets it so that the new
 * one stays. The owner reports the collection through `follow` and calls `restore` on closing,
 * which does nothing after Keep.
 */
import {
  type AppStyle,
  type AppTheme,
  changeAppStyle,
  currentAppStyle,
  currentTheme,
  setAppearance,
} from '@qiv/events/app-appearance'
import { createButton, element, setFlag } from '../../../base/page-tools/window/index.ts'

/**
 * Collections without an entry fall back to purple in `tryOn`.
 */
const matching: Partial<Record<string, AppTheme>> = {
  'midnight-halloween': 'halloween',
  'winter-lights': 'winter',
  'autumn-glow': 'harvest',
  'new-year': 'newyear',
}

export interface AppLook {
  readonly root: HTMLElement
  follow(collection: string): void
  /** Gives the app its own look back, unless the creator has kept the other one. */
  restore(): void
}

/** Lets the app itself wear the season of a design for a moment, or for good. */
export function createAppLook(say: (sentence: string) => void): AppLook {
  let before: { theme: AppTheme; style: AppStyle } | undefined
  let collection = ''
  const preview = createButton('Match this app', 'secondary', tryOn, { id: 'spookyAppPreview' })
  const keep = createButton('Keep', 'quiet', () => remember(undefined), { id: 'spookyAppKeep' })
  const back = createButton('Restore', 'quiet', restore, { id: 'spookyAppRestore' })
  const root = element('div', { class: 'actions' }, preview, keep, back)

  function remember(look: typeof before): void {
    before = look
    // Keep and Restore can be pressed only while there is a look to go back to.
    for (const button of [keep, back]) setFlag(button, 'disabled', !before)
  }

  function tryOn(): void {
    const style = currentAppStyle()
    // A second preview keeps the look remembered first. Otherwise Restore would lead back to the
    // first preview.
    remember(before ?? { theme: currentTheme(), style })
    changeAppStyle({ ...style, customColors: false })
    setAppearance(matching[collection] ?? 'purple')
    say('Matching app preview. Closing without Keep restores your previous appearance.')
  }

  function restore(): void {
    if (!before) return
    setAppearance(before.theme)
    changeAppStyle(before.style)
    remember(undefined)
  }

  // Nothing is remembered at the start, so this disables both buttons.
  remember(undefined)
  return {
    root,
    restore,
    // The app changes only at the next press of the preview button, not when the collection does.
    follow(wanted) {
      collection = wanted
    },
  }
}
