import './account-area.css'
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { Listeners } from '../../core/listeners.ts'
import type { BridgeStatus } from '../../core/status.ts'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  setButtonKind,
  setText,
  show,
} from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { accountStatusText, approvalOutcome, approvalSentence, connectionHeadline } from '../account-texts.ts'
import { connectionGuidance } from '../connection-guidance.ts'

export interface AccountArea {
  /** Starts the browser approval, unless one is running. */
  connectAccount(): Promise<void>
  /** The creator approved this computer in the browser: the hosted pages belong to another sign-in now. */
  readonly connected: Listeners<void>
  /** How the approval goes, in a sentence, for the pages that offer it too. */
  readonly told: Listeners<string>
}

export interface ApprovalBridge {
  /** Opens the approval in the creator's browser, and answers once it is over. */
  syncBrowserAccount(): Promise<BridgeStatus>
  cancelBrowserAccount(): Promise<void>
}

/** Where the creator connects this computer, and reads whose it is. */
export function createAccountArea(shell: Shell, bridge: ApprovalBridge): AccountArea {
  const connected = new Listeners<void>()
  const told = new Listeners<string>()
  const headline = element('h2', { id: 'connectionCenterTitle', text: 'Connection Center' })
  const guidance = element('p', { id: 'connectionCenterAccountStatus', class: 'help' })
  const button = createButton('Sign In and Connect This Computer', 'primary', () => void connectAccount(), {
    id: 'syncAccountButton',
  })
  const cancel = createButton('Cancel', 'quiet', () => void bridge.cancelBrowserAccount().catch(() => {}), {
    id: 'cancelAccountButton',
    hidden: true,
  })
  const progress = createStatusLine('connectionActionStatus')
  const strip = element(
    'section',
    { id: 'connectionCenterDesktop', class: 'connectionCenterDesktop', 'aria-labelledby': 'connectionCenterTitle' },
    element(
      'div',
      { class: 'connectionIntro' },
      element('p', { class: 'eyebrow', text: 'CONNECTION CENTER' }),
      headline,
    ),
    element('div', { class: 'connectionStatus' }, guidance),
    element('div', { class: 'connectionAction actions', 'data-heading-actions': '' }, cancel, button),
    element('div', { class: 'connectionFeedback' }, progress.root),
  )
  shell.frame.place(strip, { panel: 'controlPanel', routes: ['connections'], order: 0 })

  const accountStatus = element('p', { id: 'accountStatus', class: 'help' })
  const card = createCard(
    { id: 'accountCard', title: 'Your QIV account' },
    accountStatus,
    createButton('Open Connection Center', 'secondary', () => shell.navigation.openSidebarRoute('connections')),
  )
  shell.frame.place(card, { panel: 'customizePanel', routes: ['advanced-overview'], order: 900 })

  /** Whose computer it was when the last outcome was said. */
  let saidOf = ''
  let browserTask = ''
  let waiting = false

  const owner = () => shell.status.creator

  function say(sentence: string): void {
    saidOf = owner()
    progress.say(sentence)
    setText(accountStatus, sentence)
    void told.tell(sentence)
  }

  async function connectAccount(): Promise<void> {
    // Whoever closed the page by mistake presses again, which opens it once more.
    if (waiting) return void bridge.syncBrowserAccount().catch(() => {})
    waiting = true
    show(cancel, true)
    say(approvalSentence)
    try {
      const status = await bridge.syncBrowserAccount()
      shell.status.applyStatusSnapshot(status)
      const outcome = approvalOutcome(status)
      say(outcome)
      // The guidance above begins with the same words.
      if (connectionGuidance(status).startsWith(outcome)) {
        progress.say('')
        shell.frame.announce(outcome, false)
      }
      void connected.tell()
    } catch (error) {
      say(friendlyBridgeError(error, 'Sign-in and connection failed.'))
    } finally {
      waiting = false
      show(cancel, false)
    }
  }

  function renderProgress({ browserTask: task }: BridgeStatus): void {
    if (waiting) return
    // What the last approval asked for is done by now, or asks for somebody else.
    if (task !== browserTask || saidOf !== owner()) progress.say(task)
    browserTask = task
    saidOf = owner()
  }

  function renderAccount(status: BridgeStatus): void {
    const { paired, accountDisplayName } = status
    renderProgress(status)
    shell.creatorMark.showName(accountDisplayName)
    show(card, !(paired && accountDisplayName))
    if (!waiting) setText(accountStatus, accountStatusText(status))
    setText(headline, connectionHeadline(status))
    setText(guidance, connectionGuidance(status))
    setButtonKind(button, paired ? 'secondary' : 'primary')
    setText(button, paired ? 'Change QIV Account' : 'Sign In and Connect This Computer')
  }

  shell.status.draw(renderAccount)
  shell.navigation.onRoute((route) => {
    // The outcome of an earlier connection isn't shown again on the next visit.
    if (route !== 'connections' && !waiting && !browserTask) progress.say('')
  })
  return { connectAccount, connected, told }
}
