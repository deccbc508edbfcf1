/*
 * Draws the creator's sponsors as rows with artwork, standing, goal and chat command, and lets a
 * row be moved, shared between formats or chosen. On a draw the chosen id and status are stored
 * first, then rowOf turns each sponsor into plain data and createRow builds elements from that
 * data. The row's JSON text is its key, so a change in what it shows gives it a new key. Moving
 * and sharing change the project through editing.changeAll, while choosing is left to the caller,
 * whose next draw marks the chosen row.
 */
import { replaceKeyedChildren } from '@qiv/events/keyed-children'
import { counted } from '../../../base/core/counted.ts'
import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { type OverlayStudioAsset, studioAssetAddress } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { showsAsset } from '../../../stream/overlay-widgets/studio-state.ts'
import type { SponsorHomeStatus } from '../bridge.ts'
import { normalizeSponsorBanner } from '../sponsor-banner.ts'
import { normalizeSponsorDetails } from '../sponsor-details.ts'
import { withSharedSponsor, withSponsorOrder } from '../sponsor-edits.ts'
import { sponsorInBothFormats } from '../sponsor-formats.ts'
import { sponsorCardGoal, sponsorCardStatus } from '../sponsor-home.ts'

export interface SponsorListOptions {
  editing: Editing
  /** The overlay server's, which has their artwork. */
  origin: string
  /** In the order in which they take their turns. */
  sponsors(): readonly OverlayStudioAsset[]
  choose(id: string): void
  artworkFailed(id: string): void
}

export interface SponsorList {
  readonly root: HTMLElement
  draw(chosenId: string | undefined, status: SponsorHomeStatus | undefined): void
}

/** What the list shows of a sponsor. */
interface SponsorRow {
  /**
   * Whatever createRow shows has to be a field here: the key is made from these fields, so a value
   * read from elsewhere could change without the row getting a new key.
   */
  id: string
  isVideo: boolean
  name: string
  where: string
  goal: string
  command: string
  inBoth: boolean
  isFirst: boolean
  isLast: boolean
  isChosen: boolean
}

/** As its banner calls it, or its file. */
export const nameOf = ({ name, sponsorBanner }: OverlayStudioAsset) =>
  normalizeSponsorBanner(sponsorBanner).name || name

function summaryOf(sponsors: readonly OverlayStudioAsset[]): string {
  const goals = sponsors.filter(({ sponsorDetails }) => normalizeSponsorDetails(sponsorDetails).goal.enabled)
  return `${counted(sponsors.length, 'sponsor')} · ${goals.length} with a goal`
}

/** The sponsors in the order of their turns, which the creator can change. */
export function createSponsorList({
  editing,
  origin,
  sponsors,
  choose,
  artworkFailed,
}: SponsorListOptions): SponsorList {
  const summary = element('p', { class: 'caption' })
  const rows = element('div', { class: 'sponsorList' })
  // Both hold what the last draw was given, because rowOf is called by map and gets no more than
  // the sponsor, its index and the list.
  let chosenId: string | undefined
  let status: SponsorHomeStatus | undefined

  function move(id: string, step: -1 | 1): void {
    // Reads the order at the time of the click. With a, b, c and b moving down, place is 1 + 1 =
    // 2; taking b out at 2 - 1 leaves a, c, and putting it in at 2 gives a, c, b.
    const ids = sponsors().map((sponsor) => sponsor.id)
    const place = ids.indexOf(id) + step
    ids.splice(place - step, 1)
    ids.splice(place, 0, id)
    editing.changeAll((config) => withSponsorOrder(config, ids), 'Rotation order changed · saving…')
    // Its row was drawn anew, and may have to move further.
    rows.children[place]?.querySelector<HTMLElement>('.sponsorMoves > :not([disabled])')?.focus()
  }

  function share(id: string): void {
    // Looked up by id at the click, since the row holds display values and not the asset itself.
    // An asset that is gone by then changes nothing.
    const sponsor = editing.assets.find((asset) => asset.id === id)
    if (!sponsor) return
    editing.changeAll(
      (config) => withSharedSponsor(config, sponsor),
      'Using the same artwork in both formats · saving…',
    )
  }

  function rowOf(sponsor: OverlayStudioAsset, index: number, all: readonly OverlayStudioAsset[]): SponsorRow {
    const { id, mediaType, sponsorDetails } = sponsor
    const { canvasFormat } = editing.project
    const details = normalizeSponsorDetails(sponsorDetails)
    const inBoth = sponsorInBothFormats(editing.project, id)
    const visibleHere = sponsor.sponsor && showsAsset(canvasFormat)(sponsor)
    // While no status is known, the goal gets undefined instead of a number. Once there is one, a
    // sponsor without an entry for its goal's unit counts as 0.
    return {
      id,
      isVideo: mediaType === 'video',
      name: nameOf(sponsor),
      where: sponsorCardStatus({ visibleHere, inBoth, portrait: canvasFormat === 'portrait', details }),
      goal: sponsorCardGoal(details, status && (status.goals[id]?.[details.goal.unit] ?? 0)),
      command: details.chat.command ? `Chat: !${details.chat.command}` : 'No chat command',
      inBoth,
      isFirst: index === 0,
      isLast: index === all.length - 1,
      isChosen: id === chosenId,
    }
  }

  function createMoves({ id, name, isFirst, isLast }: SponsorRow): HTMLElement | undefined {
    // A single sponsor is both first and last and has nowhere to move, so it gets no buttons.
    if (isFirst && isLast) return undefined
    const button = (label: string, step: -1 | 1, disabled: boolean) =>
      createButton(label, 'quiet', () => move(id, step), { disabled, 'aria-label': `${label}: ${name}` })
    return element('div', { class: 'sponsorMoves' }, button('Move up', -1, isFirst), button('Move down', 1, isLast))
  }

  function createThumbnail({ id, isVideo }: SponsorRow): HTMLElement {
    const src = origin + studioAssetAddress(id)
    const artwork = isVideo
      ? element('video', { muted: true, preload: 'metadata', src })
      : element('img', { loading: 'lazy', src, alt: '' })
    // The caller hears of the failure too, so the note in place of the artwork isn't the only
    // trace of it.
    artwork.addEventListener('error', () => {
      artwork.replaceWith(element('span', { class: 'caption', text: 'Artwork unavailable' }))
      artworkFailed(id)
    })
    return artwork
  }

  function createRow(row: SponsorRow): HTMLElement {
    const { id, name, where, goal, command, inBoth, isChosen } = row
    return element(
      'div',
      { class: `sponsorRow ${isChosen ? 'chosen' : ''}` },
      createThumbnail(row),
      element(
        'div',
        {},
        element('strong', { dir: 'auto', text: name }),
        element('p', { class: 'caption', text: where }),
        element('p', { class: 'caption', text: `${goal} · ${command}` }),
      ),
      element(
        'div',
        { class: 'actions' },
        !inBoth && createButton('Use in both formats', 'quiet', () => share(id)),
        createMoves(row),
        createButton(isChosen ? 'Editing' : 'Edit', 'secondary', () => choose(id), {
          'aria-label': `${isChosen ? 'Editing' : 'Edit'} ${name}`,
        }),
      ),
    )
  }

  return {
    root: element('div', { class: 'sponsorList' }, summary, rows),
    draw(nextId, nextStatus) {
      // Both have to be set before the rows are mapped, or rowOf would mark the previous choice
      // and use the old totals.
      chosenId = nextId
      status = nextStatus
      const all = sponsors()
      replaceKeyedChildren(rows, all.map(rowOf), JSON.stringify, createRow)
      setText(summary, summaryOf(all))
      show(summary, all.length > 0)
    },
  }
}
