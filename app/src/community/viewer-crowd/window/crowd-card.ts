/*
 * Lists who is on stage and sends the orders to remove one viewer or clear the stage. The desk
 * holds the crowd, and `draw` turns its state into rows, button states and one sentence. `act`
 * draws once more after an order, because the note about a cleared stage is kept here and not in
 * the desk.
 */
import type { CrowdMember } from '@qiv/events/crowd/tavrin-looks'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  replaceKeyedChildren,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { CrowdOrder } from '../bridge.ts'
import { type CrowdDesk, lockButtons } from './crowd-desk.ts'

/**
 * Indexed by the number of growth times a viewer has reached. With times of 10, 20, 40 and 80
 * minutes, 45 minutes on stage reach three of them, which gives 'Full robot'. Without growth the
 * number is 0.
 */
const stages = ['Head', 'Body', 'Arms', 'Full robot', 'Glowing robot']

/** Who is on stage now. */
export function createCrowdCard(desk: CrowdDesk): HTMLElement {
  const line = createStatusLine()
  const rows = element('div', { class: 'crowdRows', 'data-vt': 'crowd' })
  const clear = createButton('Clear the stage', 'secondary', () => void act({ action: 'clear' }))
  const refresh = createButton('Refresh', 'quiet', () => void desk.load())
  const help = element('p', { class: 'caption', 'data-vt': 'help-delivery' })
  /** Whose crowd was cleared, until somebody is there again. */
  let cleared = ''

  async function act(order: CrowdOrder): Promise<void> {
    // Read before the wait: by the time the answer comes, the desk may belong to another creator,
    // who must not get the note.
    const { creator } = desk
    const done = await desk.act(order)
    if (done && order.action === 'clear') cleared = creator
    draw()
  }

  function rowOf({ slot, name, growthStage }: CrowdMember): HTMLElement {
    return element(
      'div',
      { class: 'row' },
      element('span', {}, element('bdi', { text: name })),
      element('small', { text: stages[growthStage] ?? 'Head' }),
      createButton('Remove', 'quiet', () => void act({ action: 'remove', slot }), { 'aria-label': `Remove ${name}` }),
    )
  }

  function sentence(players: readonly CrowdMember[]): string {
    if (!desk.creator) return 'Connect this computer to a creator to see who is there.'
    if (!desk.state) return 'Looking who is there…'
    if (players.length > 0)
      return players.length === 1 ? 'One viewer is on stage.' : `${players.length} viewers are on stage.`
    // `cleared` starts out empty and would equal a missing creator, so the check for one has to
    // come first.
    if (cleared === desk.creator) return 'Crowd cleared. Viewers may join again with a fresh command.'
    return 'No viewers have joined. Use Refresh to check the crowd.'
  }

  function draw(): void {
    const players = desk.state?.view.players ?? []
    if (players.length > 0) cleared = ''
    // A row never updates itself, so its key holds what it shows: growing turns '4 1 Ada' into '4
    // 2 Ada', which counts as another row.
    replaceKeyedChildren(rows, players, ({ slot, name, growthStage }) => `${slot} ${growthStage} ${name}`, rowOf)
    // Has to follow the line above, or rows just made would miss the lock.
    lockButtons([...rows.querySelectorAll('button'), clear], desk)
    show(clear, players.length > 0)
    // Not left to `lockButtons`, which also blocks while the crowd isn't known: loading again is
    // the way out of that.
    setFlag(refresh, 'disabled', desk.busy || !desk.creator)
    setText(help, desk.state?.helpDelivery ?? 'No help delivery recorded this session.')
    show(rows, players.length > 0)
    line.say(desk.trouble || sentence(players), desk.trouble ? 'bad' : 'quiet')
  }

  desk.draws(draw)
  return createCard(
    { title: 'On stage now', findBy: 'remove a viewer, clear the crowd' },
    line.root,
    rows,
    help,
    element('div', { class: 'actions' }, clear, refresh),
  )
}
