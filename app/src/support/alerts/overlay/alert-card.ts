import { contrastTextColor } from '@qiv/events/colour-contrast'
import { element } from '@qiv/events/element'
import { readable } from '@qiv/events/stream-looks/paint'
import { wait } from '../../../base/core/wait.ts'
import { drawIcon } from '../../../base/overlay-server/overlay/draw-icon.ts'
import type { OverlayStudioWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { keptInside } from '../../../stream/overlay-widgets/kept-inside.ts'
import {
  drawBorder,
  ownDesign,
  ownTypeface,
  wearOwnStyle,
} from '../../../stream/overlay-widgets/overlay/project-look.ts'
import { areaIn } from '../../../stream/overlay-widgets/overlay/shared-room.ts'
import { placeBox, type Stage, shiftInside } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { loadWornLetters } from '../../../stream/overlay-widgets/overlay/worn-letters.ts'
import type { StudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { designEmblem } from '../../../stream/stream-design/apply-stream-design.ts'
import type { StreamDesignSettings } from '../../../stream/stream-design/stream-design.ts'
import type { Area } from '../../../stream/widget-places/area.ts'
import { eventSource } from '../../stream-events/event-source.ts'
import { alertDecorationOn, alertDecorationPlan } from '../alert-decoration.ts'
import { type AlertKind, alertKind } from '../alert-kind.ts'
import { createDecoration } from './alert-decoration-pieces.ts'
import { dressAlert } from './alert-dresses.ts'
import { alertHeadline, alertWords } from './alert-headline.ts'
import { alertRoom } from './alert-room.ts'
import { createSparks } from './alert-sparks.ts'
import type { AlertPicture } from './alert-visual.ts'
import { fitName } from './fit-name.ts'
import type { PageAlert } from './page-alert.ts'

/** The card is drawn in parts of its own width, so that it looks the same in every size. A telephone needs larger parts. */
const PARTS_ACROSS = { landscape: 50, portrait: 41 }
/** How long a card takes to leave; `alert-card.css` animates it. */
export const LEAVING = 220
/** What is farther out is cut off by some viewers' screens, or lies under their player's buttons. */
const SAFE_EDGE = 0.05
/** Twitch's longest names stay on one line, where their last two letters would stand alone on the next. */
const LEAST_WHOLE_NAME = 0.33

/** They have colours of their own. */
const hasPictures = /\p{Emoji_Presentation}|\uFE0F/u

export interface AlertCard {
  place(placement: OverlayStudioWidgetPlacement, state: StudioState): void
  /** Answers when the letters of the alert's words can be drawn. */
  loadLetters(alert: PageAlert): Promise<unknown>
  enter(alert: PageAlert, picture: AlertPicture | undefined): void
  /** Changes the picture of the card that is on screen; without one the emblem takes its place. */
  showPicture(picture: AlertPicture | undefined): void
  /** Says on the card that is on screen what its alert says now. */
  reword(alert: PageAlert): void
  /** Answers when nothing of it is left. */
  leave(): Promise<void>
  /** Takes it away at once. */
  remove(): void
}

/** A name in another direction must not turn the words around it. */
function span(className: string, text: string): HTMLSpanElement {
  return element('span', { class: className, dir: 'auto', text })
}

/** "twitch.tv/nova": short enough to be typed from a television. */
function channelName(address: string): string {
  return address.replace(/^[a-z]+:\/+(?:www\.)?/i, '').replace(/\/$/, '')
}

export function createAlertCard(stage: Stage): AlertCard {
  const visual = element('div', { id: 'visual' })
  const platform = element('p', { id: 'platform' })
  // The name is there before the first alert, so that its letters can be loaded.
  const title = element('h1', { id: 'title' }, span('name', ''), element('span', { class: 'deed', hidden: true }))
  const message = element('p', { id: 'message', dir: 'auto' })
  const channelLink = element('p', { id: 'channelLink', class: 'channelLink' })
  /** Behind it all, where the project has a design. */
  const plate = element('div', { class: 'panel alertPlate' })
  const box = element('section', { id: 'box' }, plate, visual, platform, title, message, channelLink)
  const place = element('div', { hidden: true }, box)
  stage.canvas.append(place)
  const takeRoom = alertRoom.create(stage)
  let kind: AlertKind = { name: '', icon: '' }
  let look: StudioState | undefined
  /** What it wears, in the colours that it has of its own. */
  let worn: StreamDesignSettings | undefined
  let shown: PageAlert | undefined
  /** Takes off what a feature has put on the card. */
  let undress = () => {}
  let decoration: HTMLElement | undefined
  let hasOwnAccent = false
  /** In pixels, as wide as the creator has made it. */
  let placedWidth = 0

  function dress(alert: PageAlert): void {
    // The viewer's own picture belongs to the card.
    const hasMedia = alert.visualUrl !== '' && alert.visualUrl !== alert.profileImageUrl
    const design = look?.design
    // A seasonal scene frames text alerts by itself.
    const byItself = alertDecorationOn(undefined, design, hasMedia) ? { on: true } : undefined
    const plan = alertDecorationPlan(alert.decoration ?? byItself, design, hasMedia)
    decoration?.remove()
    decoration = plan && createDecoration(plan, design, alert._moment || kind.name)
    // Without a frame the pieces keep to the picture; a card would stand empty around it.
    if (decoration && plan?.mediaSafe && !plan.frame) visual.prepend(decoration)
    else if (decoration) plate.after(decoration)
    plate.hidden = plan?.frame === false
    box.toggleAttribute('data-bare', plate.hidden)
    if (plan) box.dataset.alertDecorated = plan.mediaSafe ? 'media' : 'text'
    else delete box.dataset.alertDecorated
  }

  function paintKind(): void {
    // A design keeps to its own colours, and so does a creator who has chosen one for all alerts.
    const colour = worn || hasOwnAccent ? undefined : kind.colour
    box.style.setProperty('--kind', colour ?? 'var(--accent)')
    box.style.setProperty('--on-kind', colour ? contrastTextColor(colour) : 'var(--on-accent)')
    box.style.setProperty('--emblem', (worn && designEmblem(worn, kind.icon)) ?? null)
  }

  function fillTitle(alert: PageAlert): void {
    const { before, name, after, amount } = alertHeadline(alert)
    const at = amount ? after.indexOf(amount) : after.length
    const said = [after.slice(0, at), amount && span('amount', amount), after.slice(at + amount.length)]
    const deed = element('span', { class: 'deed' }, ...said)
    // Punctuation alone gets no plate.
    deed.hidden = !/[\p{L}\p{N}]/u.test(after)
    title.replaceChildren(
      ...(before ? [span('before', before)] : []),
      span(hasPictures.test(name) ? 'name' : 'name cutLetters', name),
      deed,
    )
  }

  function fillWords(alert: PageAlert): void {
    fillTitle(alert)
    message.textContent = alertWords(alert).message
  }

  function showPicture(picture: AlertPicture | undefined): void {
    visual.dataset.shows = picture?.shape ?? 'emblem'
    box.toggleAttribute('data-low', picture?.shape !== 'wide')
    const emblem = element('span', { class: 'emblem' }, drawIcon(kind.icon))
    const around = decoration?.parentElement === visual ? [decoration] : []
    const pictures = picture ? [picture.element] : []
    undress()
    visual.replaceChildren(...around, ...pictures, ...(picture?.shape === 'wide' ? [] : [emblem]))
    if (shown && look) undress = dressAlert({ card: box, alert: shown, picture: picture?.element, look })
  }

  /** How far a card has to move across that a feature has made wider than its place, so that all of it can be seen. */
  function shiftAcross(): number {
    if (place.offsetWidth <= placedWidth + 1) return 0
    const size = { width: (100 * place.offsetWidth) / stage.width, height: 0 }
    const placed = { xPercent: (100 * place.offsetLeft) / stage.width, yPercent: 0 }
    const drawn = keptInside(placed, size, { x: 100 * SAFE_EDGE })
    return Math.round(((drawn.xPercent - placed.xPercent) * stage.width) / 100)
  }

  function fit(): void {
    if (place.hidden) return
    fitName(title.querySelector<HTMLElement>('.name')!, title.clientWidth, LEAST_WHOLE_NAME)
    // A high card would stand in the edge of the picture.
    box.style.top = `${shiftInside(stage, place, stage.height * SAFE_EDGE)}px`
    box.style.left = `${shiftAcross()}px`
  }

  /** Where the card stands once it has come in. */
  function standing(): Area {
    const { top, bottom, ...sides } = areaIn(stage.canvas, place)
    const shift = Number.parseFloat(box.style.top) / stage.height || 0
    return { ...sides, top: top + shift, bottom: bottom + shift }
  }

  function remove(): void {
    place.hidden = true
    takeRoom()
    document.body.classList.remove('alertLive')
    decoration?.remove()
    undress()
    undress = () => {}
    visual.replaceChildren()
  }

  return {
    place(placement, state) {
      const isRedesigned = !place.hidden && JSON.stringify(look?.design) !== JSON.stringify(state.design)
      look = state
      worn = ownDesign(placement, state)
      hasOwnAccent = placement.accentColor !== undefined
      placeBox(place, placement)
      placedWidth = (stage.width * placement.widthPercent) / 100
      place.style.fontSize = `${placedWidth / PARTS_ACROSS[stage.format]}px`
      wearOwnStyle(place, placement, state)
      drawBorder(box, placement, state.accentColor)
      Object.assign(box.style, { fontFamily: ownTypeface(placement), color: placement.textColor ?? '' })
      const { panelColor, textColor } = placement
      const ink = panelColor && (textColor ? readable(textColor, panelColor, 4.5) : contrastTextColor(panelColor))
      box.style.setProperty('--plate', panelColor ?? null)
      box.style.setProperty('--on-plate', (!worn && ink) || null)
      if (!shown) return
      paintKind()
      if (!isRedesigned) return
      dress(shown)
      fit()
    },
    loadLetters(alert) {
      const { title: said, message: words } = alertWords(alert)
      return loadWornLetters([...title.children, message], `${said} ${words} ${eventSource(alert).join(' • ')}`)
    },
    enter(alert, picture) {
      kind = alertKind(alert)
      shown = alert
      box.dataset.kind = kind.name
      box.dataset.graphic = alert.graphicStyle ?? ''
      fillWords(alert)
      platform.textContent = eventSource(alert).join(' • ')
      channelLink.textContent = (alert._channels ?? [alert.channelUrl ?? ''])
        .filter(Boolean)
        .map(channelName)
        .join('  ·  ')
      paintKind()
      showPicture(picture)
      visual.append(createSparks(kind.icon))
      dress(alert)
      box.dataset.phase = 'in'
      place.hidden = false
      document.body.classList.add('alertLive')
      fit()
      takeRoom(standing)
      // Letters that come late have another width.
      void document.fonts?.ready.then(fit)
    },
    showPicture,
    reword(alert) {
      if (shown !== alert) return
      fillWords(alert)
      fit()
    },
    async leave() {
      box.dataset.phase = 'out'
      await wait(LEAVING)
    },
    remove,
  }
}
