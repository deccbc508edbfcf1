/*
 * Builds the last setup step, a list of what is done and a sentence on whether the creator can
 * finish. Both are worked out anew at each update from the setup record and the current status;
 * nothing is stored here. Essentials come from the live status, so they can become undone again,
 * while the other items rest on what the record remembers.
 */
import { listText } from '../../../base/core/counted.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { createStateWord, element, type StateName, setState, setText } from '../../../base/page-tools/window/index.ts'
import { platformsReady } from '../../../chat/chat-readers/chat-platforms.ts'
import { beginnerConnectionProgress } from '../beginner-platforms.ts'
import { beginnerSetupReady, type SetupEssentials, setupEssentialsMissing } from '../first-run-setup.ts'
import type { SetupRecord } from '../setup-record.ts'
import type { SetupStep } from './setup-step.ts'

/**
 * Brings pairing, service and platforms into the one shape that the list and the sentence share,
 * so the two can't disagree about the platforms.
 */
export function essentialsOf(record: SetupRecord, status: BridgeStatus): SetupEssentials {
  const { paired, serverOnline } = status
  const { complete } = beginnerConnectionProgress(record.platforms, platformsReady(status))
  return { paired, serverOnline, platformsConnected: complete }
}

interface Item {
  label: string
  /**
   * Marks what is needed to finish. Left out, the item can wait and never reads “Needed”.
   */
  essential?: true
  done(record: SetupRecord, status: BridgeStatus): boolean
}

const items: readonly Item[] = [
  { label: 'This computer is connected', essential: true, done: (_, { paired }) => paired },
  {
    label: 'Your platforms are connected',
    essential: true,
    done: (record, status) => essentialsOf(record, status).platformsConnected,
  },
  { label: 'The QIV service answers', essential: true, done: (_, { serverOnline }) => serverOnline },
  { label: 'The recommended setup is applied', done: (record) => record.done('defaultsApplied') },
  { label: 'You heard your Tavrin', done: (record) => record.done('voiceHeard') },
  {
    label: 'Both browser sources are added',
    // One row for two deeds: with only one source added, it still reads “Later”.
    done: (record) => record.done('overlaySourceAdded') && record.done('alertSourceAdded'),
  },
  { label: 'You saw an alert', done: (record) => record.done('privateTestPassed') },
]

/**
 * Done wins over essential. An open item reads “Needed” if it is essential and “Later” if not.
 */
function standingOf({ essential }: Item, done: boolean): [state: StateName, word: string] {
  if (done) return ['good', 'Done']
  return essential ? ['waiting', 'Needed'] : ['quiet', 'Later']
}

/** What stands, and what can still be done later. */
export function createReviewStep(record: SetupRecord): SetupStep {
  const words = element('p', { class: 'setupReviewWords' })
  const rows = items.map((item) => {
    const state = createStateWord('waiting', '')
    return { item, state, root: element('li', { class: 'row' }, element('span', { text: item.label }), state) }
  })

  // The first case that fits wins. A finished setup keeps its words even if a connection is lost
  // later, and full readiness is tested before the essentials, since with only these in place some
  // rows may still say “Later”.
  function sentence(status: BridgeStatus): string {
    if (record.complete) return 'Your setup is finished. Everything here can be changed at any time.'
    const essentials = essentialsOf(record, status)
    // Whether any platform is chosen is passed separately, because `platformsConnected` alone
    // doesn't tell an empty choice from chosen platforms that aren't connected.
    const missing = setupEssentialsMissing(essentials, record.platforms.length > 0)
    const all = beginnerSetupReady({
      ...essentials,
      defaultsApplied: record.done('defaultsApplied'),
      voiceReady: record.done('voiceHeard'),
      overlaySourceAdded: record.done('overlaySourceAdded'),
      alertSourceAdded: record.done('alertSourceAdded'),
      privateTestPassed: record.done('privateTestPassed'),
    })
    if (all) return 'Everything your stream needs is ready.'
    if (missing.length === 0) return 'You can finish now. What says “Later” can wait; the steps above lead back to it.'
    return `To finish, ${listText(missing)}. You can also finish later: nothing is lost.`
  }

  return {
    root: element(
      'div',
      { class: 'setupStep' },
      words,
      element('ul', { class: 'rows' }, ...rows.map(({ root }) => root)),
    ),
    update(status) {
      setText(words, sentence(status))
      for (const { item, state } of rows) {
        // `standingOf` returns state and word as a pair, in the order in which `setState` takes
        // them.
        setState(state, ...standingOf(item, item.done(record, status)))
      }
    },
  }
}
