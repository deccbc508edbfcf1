/*
 * Draws the giveaway tile of the Live screen and turns its buttons into desk actions. The desk
 * loads the giveaway's state, and `draw` combines it with the round on stream and the name last
 * drawn into one status line and a choice of visible controls. The inputs, the desk and the drawn
 * name are shared by the tile's body and the methods called from outside. Those methods may run
 * before `create`: they then change the shared values, and there is no desk yet to speak or load.
 */
import { countText } from '../../../base/core/counted.ts'
import {
  createButton,
  createField,
  element,
  onFirstClick,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type {
  StreamTool,
  ToolBody,
  ToolDesk,
  ToolPanel,
  ToolPlace,
} from '../../../evening/stream-tools/window/index.ts'
import type { GiveawayQuickState, GiveawayWinnerNotice } from '../bridge.ts'
import { LONGEST_KEYWORD, LONGEST_PRIZE, USUAL_KEYWORD } from '../giveaway-answers.ts'
import { drawnHere, longRound, type QuickControlsOptions, takenUntil } from './giveaway-quick-controls.ts'

const texts = {
  incomplete: 'Name the prize and the entry word first.',
  earned: 'Earned by your goal. Check the prize and the entry word, then open entries.',
  earnedLater: 'Earned by your goal. Its prize waits here until this giveaway has ended.',
}

export interface GiveawayTileOptions extends QuickControlsOptions {
  panel: ToolPanel
  show(): Promise<unknown>
  unseen: ToolPlace<GiveawayQuickState>['unseen']
}

export interface GiveawayTile extends StreamTool<GiveawayQuickState> {
  /** Offers a prize that a goal has earned. */
  prefill(prize: string): void
  /** A giveaway for this prize was opened, here or elsewhere. */
  opened(prize: string): void
  /** The stream has seen whose name was drawn, which stands here until viewers can enter again. */
  tellWinner(notice: DrawnName): void
  /** Another evening begins. */
  forgetWinner(): void
}

type DrawnName = Pick<GiveawayWinnerNotice, 'winner' | 'claimless'>

/** Whoever has to claim first may never win. */
function outcomeOf({ winner, claimless }: DrawnName, { latestDraw }: GiveawayQuickState): string {
  // The name has to match too: if Mara was drawn and the latest draw is Ada's claimed one, Mara
  // still reads as drawn.
  const hasClaimed = latestDraw?.displayName === winner && latestDraw.outcome === 'claimed'
  return claimless || hasClaimed ? `${winner} won` : `${winner} was drawn`
}

/**
 * A closed giveaway counts as none, and so does a state that hasn't loaded yet.
 */
const openGiveaway = (state: GiveawayQuickState | undefined) =>
  state?.giveaway && state.giveaway.status !== 'closed' ? state.giveaway : undefined

/**
 * The order matters: a giveaway that needs recovery says so whatever its status is. With 12 slices
 * the count stands before `Entries open · !giveaway`; with 0 the first part is false and is
 * filtered out.
 */
function standing(state: GiveawayQuickState): string {
  const giveaway = openGiveaway(state)
  if (!giveaway) return ''
  if (giveaway.recoveryRequired) return 'Needs recovery · entries kept'
  if (giveaway.status !== 'collecting') return 'Entries paused'
  const entries = state.drawSlices ?? 0
  // No more than two, which fit.
  const how = state.hidden ? 'Hidden from stream' : `Entries open · ${giveaway.keyword}`
  return [entries > 0 && `${countText(entries)} in`, how].filter(Boolean).join(' · ')
}

/** The giveaway on the Live screen: opening entries, drawing, and taking the wheel off the stream. */
export function giveawayTile(deps: GiveawayTileOptions): GiveawayTile {
  const prize = element('input', { name: 'prizeName', required: true, maxLength: LONGEST_PRIZE, dir: 'auto' })
  prize.placeholder = 'Prize name'
  const keyword = element('input', {
    name: 'keyword',
    required: true,
    maxLength: LONGEST_KEYWORD,
    defaultValue: USUAL_KEYWORD,
  })
  // Set by `create`; until then there is nothing to speak to or to load.
  let made: ToolDesk<GiveawayQuickState> | undefined
  // Keeps the creator beside the name, so that `draw` can drop it once somebody else is the
  // creator.
  let drawn: ({ creatorId: string } & DrawnName) | undefined

  // Takes the creator for whom the desk began the action. If another has taken over while the
  // bridge was answering, the text is empty, so that the newcomer isn't told of a giveaway that
  // isn't theirs.
  async function start(creatorId: string): Promise<string> {
    const asked = { prizeName: prize.value.trim(), keyword: keyword.value.trim() }
    await deps.start(asked)
    return creatorId !== deps.creator() ? '' : `Giveaway opened for ${asked.prizeName} with your saved setup.`
  }

  function create(desk: ToolDesk<GiveawayQuickState>): ToolBody {
    made = desk
    const value = element('p', { dir: 'auto' })
    const spin = createButton(
      'Spin wheel',
      'secondary',
      onFirstClick(() =>
        desk.act(async () => {
          await deps.spin()
          return { said: 'The wheel has started.' }
        }),
      ),
    )
    const hide = createButton('Hide wheel', 'secondary', () =>
      desk.act(async () => {
        await deps.hide()
        return { said: 'Wheel hidden from stream. Entries and results are unchanged.' }
      }),
    )
    const showAgain = createButton('Show wheel', 'secondary', () =>
      desk.act(async () => {
        await deps.show()
        // When the editor still reports the wheel as unseen, claiming that it is shown would be
        // false, so nothing is said.
        return { said: deps.unseen() ? '' : 'Wheel shown on stream.' }
      }),
    )
    const open = element('button', { type: 'submit', class: 'secondary', text: 'Open entries' })
    const form = element(
      'form',
      {
        class: 'giveawayTileForm',
        noValidate: true,
        onsubmit(event: SubmitEvent) {
          event.preventDefault()
          // The form skips the browser's validation, so empty and blank fields do reach this
          // handler and get the desk's own message.
          if (!prize.value.trim() || !keyword.value.trim()) desk.say(texts.incomplete)
          else void desk.act(async (creatorId) => ({ said: await start(creatorId) }))
        },
      },
      createField('Prize', prize),
      createField('Entry word', keyword),
      open,
    )

    // Updates the controls and returns the status line. A name drawn in a paused giveaway, with
    // nothing on stream, gives `Mara was drawn · Entries paused`; empty parts leave no stray dots.
    function draw(): string {
      const { state } = desk
      const giveaway = openGiveaway(state)
      const round = deps.onStream()
      // The service has closed the giveaway long before the stream is through with an elimination.
      setText(value, state ? (giveaway?.prizeName ?? round?.title ?? 'No active giveaway') : 'Loading…')
      const collecting = giveaway?.status === 'collecting' && !giveaway.recoveryRequired
      // Must come before the line is put together below, or a new giveaway would still show the
      // last winner for one draw.
      if (collecting || drawn?.creatorId !== desk.creator) drawn = undefined
      desk.allow(spin, collecting ? '' : 'Open entries first.')
      desk.allow(hide, '', 'nothing')
      for (const control of [showAgain, prize, keyword, open]) desk.allow(control)
      // Form and Spin button take turns. While the state is loading the form stays hidden and Spin
      // is shown, so nobody is offered a second giveaway before it is known whether one is open.
      show(form, state !== undefined && !giveaway)
      show(spin, state === undefined || giveaway !== undefined)
      show(showAgain, state?.hidden === true)
      // A round keeps Hide available after its giveaway has closed. It can't stand beside Show,
      // which needs `hidden` to be true.
      show(hide, !state?.hidden && (state === undefined || giveaway !== undefined || round !== undefined))
      if (!state) return ''
      const until = takenUntil(round)
      // An open giveaway leaves it to longRound whether the round is mentioned. Without one, the
      // end of the round is given whenever takenUntil has a time for it.
      const taken = giveaway ? longRound(round) : until && `On stream until ${until}`
      return [drawn && outcomeOf(drawn, state), standing(state), taken].filter(Boolean).join(' · ')
    }
    return { value, actions: [spin, hide, showAgain], more: [form], draw, targets: [spin, prize, hide] }
  }

  return {
    title: 'Giveaway wheel',
    keywords: ['giveaway', 'giveaways', 'wheel', 'raffle', 'spin', 'winner', 'draw', 'giveaway setup'],
    module: 'giveaways',
    waiting: 'Waiting for your giveaway.',
    settings: { label: 'Edit giveaway setup', open: deps.editSetup },
    load: () => deps.load(),
    create,
    panel: deps.panel,
    unheard: (state) => (openGiveaway(state) && deps.besideAnother() ? drawnHere : ''),
    place: { unseen: deps.unseen, wanted: (state) => !state.hidden && openGiveaway(state) !== undefined },
    prefill(wanted) {
      // Filled in even while a giveaway is open. The form is hidden then, and the prize appears
      // with it once that giveaway has ended.
      prize.value = wanted
      made?.say(openGiveaway(made.state) ? texts.earnedLater : texts.earned)
    },
    opened(wanted) {
      // Trimmed, because `start` sends the trimmed name. With `a mug` in the form, an opening for
      // `a hat` changes nothing.
      if (prize.value.trim() !== wanted) return
      // Puts the entry word back to its default as well as emptying the prize.
      prize.form?.reset()
      made?.say('')
    },
    tellWinner({ winner, claimless }) {
      // Remembered before loading, so the draw that follows can already set the name against the
      // latest draw.
      drawn = { creatorId: deps.creator(), winner, claimless }
      void made?.load()
    },
    forgetWinner() {
      drawn = undefined
      void made?.load()
    },
  }
}
