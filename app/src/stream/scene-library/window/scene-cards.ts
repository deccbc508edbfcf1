/*
 * Builds the cards through which pieces, effects, widgets and media files join the open project's
 * scene. What a card says (badges, state, the reason it is disabled) is worked out once, when it
 * is made, so it goes stale until the card is made anew. Trials and runs of pieces, effects and
 * widgets read the layout again, so they build on what the project holds at that moment. A `run`
 * that answers true lets the library close, false keeps it open, and an error it throws is shown
 * by the library. On success the cards speak to the creator through `added`, mostly with the key
 * of the new item.
 */
import { createButton } from '../../../base/page-tools/window/index.ts'
import { firstSentence } from '../../../guide/feature-library/library-cards.ts'
import { canvasBoxOf, type LibraryWidget } from '../../../guide/feature-library/library-item.ts'
import { hidesWidget, isRemovedMedia, withWidgetShown } from '../../overlay-projects/layout-items.ts'
import { type OverlayStudioAsset, studioAssetAddress } from '../../overlay-projects/overlay-studio-asset.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { sharedPlaceNote } from '../../overlay-studio/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { WIDGET_OFF } from '../../overlay-widgets/window/index.ts'
import {
  createSceneKitStarter,
  type HidesOthers,
  normalizeSceneKit,
  sceneKitHasRoom,
  sceneKitPieceLabel,
  withNewPiece,
} from '../../scenes/scene-kit.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../../stream-design/stream-design.ts'
import { designFields, designWithEffect, effectOn } from '../library-designs.ts'
import type { LibraryEffect } from '../library-effects.ts'
import { themeNameOf } from '../library-entry.ts'
import type { LibraryPiece } from '../library-pieces.ts'
import type { Badge, LibraryCard } from './library-card.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { effectPreview, mediaPreview, piecePreview, widgetPreview } from './previews.ts'
import { saveDesign } from './save-design.ts'

/**
 * `sceneKitHasRoom` decides whether a piece still fits. The number in this sentence is plain text
 * and has to be kept in step with it by hand.
 */
const FULL = 'This project has the most pieces it can hold (40). Remove one first.'
const ADD = 'Add to scene'

/** Keeps new pieces off the widgets of the open project. */
const hidesWidgetOf =
  ({ project }: Pick<SceneLibraryOptions['editing'], 'project'>): HidesOthers =>
  (format, area) =>
    hidesWidget(project.formatLayouts[format], area)

/** Puts the pieces of the starter on a scene that has none. Answers whether it did. */
export function addStarterPieces(editing: SceneLibraryOptions['editing']): boolean {
  const starter = createSceneKitStarter('polished', hidesWidgetOf(editing))
  // The starter is spread last, so its fields win over saved ones of the same name, while other
  // fields of the saved kit stay. Without a saved kit, spreading `undefined` adds nothing.
  const kit = { ...normalizeSceneKit(editing.layout.sceneKit), ...starter }
  return editing.change(() => ({ sceneKit: kit }), 'Starter pieces added to this project · saving…')
}

/**
 * The number of pieces and the room left are those of the moment the card is made, while a trial
 * or a run places its piece by the layout of its own moment.
 */
export function pieceCard(piece: LibraryPiece, { editing, added }: SceneLibraryOptions): LibraryCard {
  const { id: kind, name, sentence, category, note, animated, reacts } = piece
  // A function rather than a value: the layout may change while the card is on screen, and a kit
  // kept from earlier would write old pieces back over newer ones.
  const kit = () => normalizeSceneKit(editing.layout.sceneKit)
  const withPiece = () => withNewPiece(kit(), kind, hidesWidgetOf(editing))
  const count = kit()?.pieces.filter((each) => each.kind === kind).length ?? 0
  const badges: Badge[] = [
    {
      label: note,
      tip: animated
        ? 'What it does on its own. Motion stops when reduced motion is on.'
        : 'What it does on stream moments. You choose each one in Interactive.',
    },
  ]
  // Keeps the card from saying the same thing twice. A note such as "Pops on subs" already tells
  // it, so there is no second badge. A reacting piece with the note "Drifts" gets the badge, and
  // `what` reads "Drifts; reacts to stream moments."
  const reactsToo = reacts && !/subs|reacts/i.test(note)
  if (reactsToo) badges.push({ label: 'Reacts', tip: 'Reacts to follows, subs, raids and other stream moments.' })
  if (count > 0) {
    const tip = 'Already in this project. Adding another places a second one.'
    badges.push({ label: count === 1 ? 'In your scene' : `In your scene · ${count}`, tip, tone: 'on' })
  }
  return {
    id: kind,
    view: 'pieces',
    name,
    meta: `${themeNameOf(piece)} · ${category}`,
    sentence,
    badges,
    what: `${note}${reactsToo ? '; reacts to stream moments' : ''}.`,
    preview: piecePreview(kind),
    trial() {
      // The new piece is taken to be the last one in the kit, here and in `run`. If `withNewPiece`
      // put it elsewhere, the key would point at another piece. Without a new kit there is no
      // trial.
      const next = withPiece()
      const item = next && { key: `kit:${next.pieces.at(-1)!.id}` as const, name }
      return next && { edit: () => ({ sceneKit: next }), item: item! }
    },
    action: ADD,
    disabled: sceneKitHasRoom(kit() ?? { pieces: [] }) ? undefined : FULL,
    run() {
      // Worked out again instead of reusing the trial's kit, so changes made since then are kept.
      // The id in `made` comes from the same kit that is saved, which is why the key given to
      // `added` fits the saved piece.
      const next = withPiece()
      const made = next?.pieces.at(-1)
      if (!next || !made) return false
      // A change that is refused answers false: nothing is announced and the library stays open.
      if (!editing.change(() => ({ sceneKit: next }), `${name} added to this project · saving…`)) return false
      added(`${sceneKitPieceLabel(made, next.pieces)} added. Click it to change it.`, `kit:${made.id}`)
      return true
    },
  }
}

/**
 * A card whose effect is already on has a Remove button and no trial; otherwise it is the other
 * way round. Spreading `false` into the card adds no field.
 */
export function effectCard(effect: LibraryEffect, options: SceneLibraryOptions): LibraryCard {
  const { editing, added } = options
  const { id, name, sentence, category, reacts, animated, amount, control } = effect
  const theme = themeNameOf(effect)
  const current = () => normalizeStreamDesign(editing.layout.design)
  const on = effectOn(effect, current())
  // Also true for a project without a design, as `undefined` differs from the effect's collection.
  // The card then says which theme the effect brings along.
  const switches = current()?.collection !== effect.design
  // Throws instead of answering nothing, so that `saveDesign` is never called without a design
  // here: `undefined` is what takes a theme off. The library shows the failure when it comes from
  // `run`.
  function withIt(): StreamDesignSettings {
    const design = designWithEffect(effect, current())
    if (!design) throw new Error('That effect is not available. Your project is unchanged.')
    return design
  }
  // Reacting goes before moving: an effect with both flags says "Reacts", not "Animated". `deed`
  // below chooses in the same order, so the badge and the sentence agree.
  const moves: Badge = reacts
    ? { label: 'Reacts', tip: 'Plays on follows, subs, raids and other stream moments.' }
    : animated
      ? { label: 'Animated', tip: 'Moves gently during your stream. Motion stops when reduced motion is on.' }
      : { label: 'Still', tip: 'Stays in place; it does not move.' }
  // Being on goes first. An effect that is off gets the "Uses" badge just when it would change the
  // project's collection; within the same collection there is no extra badge.
  const state: Badge[] = on
    ? [{ label: 'In your scene', tip: 'Already on in this project. Change how much in Scene settings.', tone: 'on' }]
    : switches
      ? [
          {
            label: `Uses ${theme}`,
            tip: `Adding it changes your project design to ${theme} with only this effect on. Undo brings back your current design.`,
            tone: 'off',
          },
        ]
      : []

  const deed = reacts ? 'Plays on follows, subs and raids' : animated ? 'Moves gently all the time' : 'Stays in place'

  function remove(): void {
    const design = current()
    if (!design) return
    // An effect with an amount is turned off by 0, one without by false. The other controls are
    // copied, so the remaining effects of the design stay as they are.
    const off = { ...design.seasonalControls, [control]: amount ? 0 : false }
    editing.change(() => ({ design: normalizeStreamDesign({ ...design, seasonalControls: off }) }))
    added(`${name} removed from your scene.`)
  }

  return {
    id,
    view: 'effects',
    name,
    meta: `${theme} · ${category}`,
    sentence,
    badges: [moves, ...state],
    what: `${deed}${switches ? `; uses ${theme}` : ''}.`,
    preview: effectPreview(effect),
    ...(!on && { trial: () => ({ edit: () => designFields('project', withIt()) }) }),
    action: ADD,
    disabled: on ? 'Already on in this project.' : undefined,
    ...(on && { others: [createButton('Remove', 'quiet', remove, { 'aria-label': `Remove ${name}` })] }),
    async run() {
      // Waits for the save before anything is announced. If it fails, the error leaves `run` and
      // `added` isn't reached.
      await saveDesign(options, 'project', withIt())
      // An effect with an amount is announced with its key and a hint to the scene list. The
      // others get a plain sentence without a key.
      if (amount) added(`${name} added. Choose it in your scene list to change it.`, `effect:${id}`)
      else added('Effect added to your scene.')
      return true
    },
  }
}

/**
 * The state of the card comes from two sources: whether this computer is connected, and whether
 * the widget's module is enabled. Connection goes first.
 */
export function widgetCard(item: LibraryWidget, options: SceneLibraryOptions): LibraryCard {
  const { editing, switches, widgets, shell, place, added, tell, point } = options
  const { id, name, description, moduleId, sharedSource, preview } = item
  // Relies on a `LibraryWidget` having a box on the canvas. The key, the trial and the run are all
  // built on it.
  const box = canvasBoxOf(item)!
  const key = `widget:${box}` as const
  const source = sharedSource === 'alerts' ? 'Alerts & Giveaways' : 'Foreground & Sponsors'
  const module = switches.list.find((known) => known.id === moduleId)
  // A widget without a module has nothing to switch off and counts as on. With a module, an entry
  // that isn't enabled means off, and no entry at all means the answer is still unknown.
  const known = !moduleId || module?.enabled ? 'on' : module ? 'off' : 'unknown'
  // Without a creator the switches don't count: even a widget whose module is listed as off reads
  // "Connect first".
  const state = shell.status.creator ? known : 'unpaired'
  // Each state pairs a badge with the reason the card is disabled. `undefined` leaves the button
  // usable, so an unconnected creator can still add the widget, while off and unknown block it.
  const states: Record<typeof state, [Badge, string | undefined]> = {
    on: [{ label: 'On', tip: 'This widget is enabled for your account.', tone: 'on' }, undefined],
    off: [
      {
        label: 'Off',
        tip: 'This widget is disabled. Turn it on in Feature Library; its settings are kept.',
        tone: 'off',
      },
      WIDGET_OFF,
    ],
    unpaired: [{ label: 'Connect first', tip: 'Connect this computer to check availability.' }, undefined],
    unknown: [{ label: 'Checking', tip: 'Checking whether this widget is on.' }, 'Checking availability…'],
  }
  const [badge, disabled] = states[state]
  const tip = `Shows in your existing ${source} browser source. No new source is needed.`
  return {
    id,
    view: 'widgets',
    name,
    meta: `Widget · ${source} source`,
    sentence: firstSentence(description),
    badges: [badge, { label: source, tip }],
    what: `${state === 'off' ? 'Turned off in Feature Library. ' : ''}Shows in your ${source} source.`,
    preview: widgetPreview(name, preview, normalizeStreamDesign(editing.layout.design)),
    trial() {
      // A widget that is already on the canvas is pointed at as well, since showing it once more
      // changes nothing a creator would notice.
      if (showsWidget(editing.layout, box)) point(key)
      return { edit: (layout) => withWidgetShown(layout, box, true), item: { key, name } }
    },
    action: ADD,
    disabled,
    run() {
      // Has to be read before `place`, which can put the widget on the canvas. Asked afterwards, a
      // widget that was just added would pass for one that was there already.
      const isThere = showsWidget(editing.layout, box)
      const shares = sharedPlaceNote(options, editing.layout, box)
      // When nothing was placed, no sentence is said here, but the answer is still true, so the
      // library closes.
      if (!place(key)) return true
      // A banner without words, or a giveaway that isn't open, can't be clicked on the canvas.
      if (isThere) tell(`${name} is in your scene already. Choose it in your scene list.`, key)
      else added(`${name} added. ${widgets.find(box)?.unseen?.() ?? 'Click it to change it.'}${shares}`, key)
      return true
    },
  }
}

/**
 * Turns the open format into the pair of flags for a new file: "landscape" gives `showLandscape:
 * true` and `showPortrait: false`, so an upload joins just the layout being edited.
 */
const shownIn = (format: string) => ({ showLandscape: format === 'landscape', showPortrait: format === 'portrait' })

/** What the creator has themselves, and the way to add more. */
export function mediaCards(missing: readonly OverlayStudioAsset[], options: SceneLibraryOptions): LibraryCard[] {
  // The cards come in a fixed order: upload, then the sponsor banner if it can be added, then one
  // card for each file in `missing`. The caller decides which files those are.
  const { shell, editing, switches, widgets, chooseMedia, place, added } = options
  const { canvasFormat } = editing.config
  const format = formatNames[canvasFormat]
  const tip = 'Shows in your existing Foreground & Sponsors browser source. No new source is needed.'
  const badges = [{ label: 'Foreground & Sponsors', tip }]
  const what = 'Shows in your Foreground & Sponsors source.'
  const design = normalizeStreamDesign(editing.layout.design)

  type Choose = () => Promise<OverlayStudioAsset | undefined>
  async function upload(choose: Choose): Promise<boolean> {
    // No asset means that no file was added. Answering false keeps the library open for another
    // try.
    const asset = await choose()
    if (!asset) return false
    added(`${asset.name} added. Click it to change it.`, `asset:${asset.id}`)
    return true
  }
  // Shared by the two cards that ask for a file. They have no trial, as there is nothing to show
  // on the canvas before a file is chosen; the preview draws sample words instead.
  const own = (id: string, name: string, meta: string, sentence: string, sample: string, choose: Choose) => ({
    ...{ id, view: 'media' as const, name, meta, sentence, badges, what },
    preview: widgetPreview(name, sample, design),
    action: 'Choose a file',
    run: () => upload(choose),
  })
  // A module that isn't in the list counts as on: just an explicit `enabled: false` hides the
  // sponsor card. `widgetCard` is stricter and waits for the list.
  const isOn = switches.list.find(({ id }) => id === 'sponsors')?.enabled !== false
  const addSponsor = isOn && widgets.find('sponsor')?.addMedia
  return [
    own(
      'media-upload',
      'Image, GIF or video',
      'Media · from this computer',
      `Add your own picture or clip to this ${format} layout.`,
      'Your picture or clip',
      () => chooseMedia(shownIn(canvasFormat)),
    ),
    ...(addSponsor
      ? [
          own(
            'media-sponsor',
            'Sponsor banner',
            'Media · sponsors',
            'Add a sponsor banner. Banners take turns in your sponsor rotation.',
            'Your sponsor here',
            addSponsor,
          ),
        ]
      : []),
    ...missing.map(({ id, name, mediaType }): LibraryCard => {
      // Names the item in the scene, while the card has an id of its own: file "one" has the key
      // "asset:one" and the card id "asset-one".
      const key = `asset:${id}` as const
      // Tells a file that was taken out of this format from one that hasn't been in it. The answer
      // changes just the wording; both are added the same way.
      const wasThere = isRemovedMedia(editing.config, id, canvasFormat)
      const meta = wasThere ? `Media · removed from ${format}` : `Media · not in ${format} yet`
      return {
        ...{ id: `asset-${id}`, view: 'media', name, meta, badges, what },
        sentence: wasThere
          ? 'Put this saved picture or clip back in your scene.'
          : 'Put this saved picture or clip in your scene, too.',
        preview: mediaPreview(shell.settings.overlayOrigin + studioAssetAddress(id), mediaType),
        action: ADD,
        run() {
          place(key)
          added(`${name} added. Click it to change it.`, key)
          return true
        },
      }
    }),
  ]
}
