/*
 * Builds two lists of players, waiting and called, whose buttons turn a press into a queue action
 * with that player's key. Rows are made once per player and kept between draws, so whatever
 * depends on position or on the desk's progress is set afterwards, in a pass over the rows on each
 * draw. The caller places both lists and has to call draw whenever the state, ready or isOn
 * changes.
 */
import { platformNames } from '../../../base/core/platforms.ts'
import {
  createButton,
  element,
  replaceKeyedChildren,
  setAttribute,
  setFlag,
} from '../../../base/page-tools/window/index.ts'
import type { GameQueueState, QueuePlayer } from '../game-queue.ts'
import type { QueueAction } from '../queue-actions.ts'
import { queueHindrance } from '../queue-words.ts'

const callHelp = 'Call only this viewer now. Everyone else keeps their place.'

export interface PlayerRowsOptions {
  ready(): boolean
  isOn(): boolean
  act(action: QueueAction): void
}

/** Those who wait or play, each with what can be done with them. A row stays while others join, so no press is lost. */
export function createPlayerRows({ ready, isOn, act }: PlayerRowsOptions) {
  const waiting = element('ol', { class: 'rows queueRows', 'aria-label': 'Waiting players' })
  const called = element('ul', { class: 'rows queueRows', 'aria-label': 'Called players' })

  // The buttons hold the player's key, not a position, so a kept row still acts on the right
  // player after others have moved or left.
  function createRow({ key, name, platform }: QueuePlayer, isWaiting: boolean): HTMLElement {
    const button = (label: string, does: 'call' | 'up' | 'down' | 'remove', words: string) =>
      createButton(label, 'quiet', () => act({ action: does, key }), {
        'data-does': does,
        'aria-label': `${words} ${name}`,
      })
    return element(
      'li',
      { class: 'row' },
      element(
        'div',
        {},
        element('strong', {}, element('bdi', { text: name })),
        element('span', { class: 'caption', text: platformNames[platform] }),
      ),
      element(
        'div',
        { class: 'rowActions' },
        ...(isWaiting
          ? [
              button('Call', 'call', 'Call only'),
              button('↑', 'up', 'Move up'),
              button('↓', 'down', 'Move down'),
              button('Remove', 'remove', 'Remove'),
            ]
          : [button('Remove / no-show', 'remove', 'Remove')]),
      ),
    )
  }

  function draw(state: GameQueueState): void {
    // The name is part of the key because a row writes it into its text and its buttons' labels
    // only once. A changed name thus gives a new key and a new row.
    const keyOf = ({ key, name }: QueuePlayer) => `${key} ${name}`
    replaceKeyedChildren(waiting, state.waiting, keyOf, (player) => createRow(player, true))
    replaceKeyedChildren(called, state.called, keyOf, (player) => createRow(player, false))
    const working = ready() ? '' : 'Working… please wait.'
    // The queue's own reason goes before the wait message, and either one blocks 'call' and
    // becomes its title.
    const hindrance = queueHindrance('call', state, isOn()) || working
    for (const row of [...waiting.children, ...called.children]) {
      // With one player waiting, both are true and neither arrow works. A called row matches
      // neither end of the waiting list, and has no arrows.
      const unmovable = { up: row === waiting.firstElementChild, down: row === waiting.lastElementChild }
      for (const button of row.querySelectorAll<HTMLButtonElement>('button')) {
        const does = button.dataset.does as 'call' | 'up' | 'down' | 'remove'
        // 'remove' is never blocked here, so only work in progress disables it.
        const blocked = does === 'call' ? hindrance !== '' : does !== 'remove' && unmovable[does]
        setFlag(button, 'disabled', working !== '' || blocked)
        if (does === 'call') setAttribute(button, 'title', hindrance || callHelp)
      }
    }
  }
  return { waiting, called, draw }
}
