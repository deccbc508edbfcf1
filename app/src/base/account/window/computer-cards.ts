/*
 * Fills and wires the cards about this computer: its connection, pairing by code, its role and the
 * ways to the creator's pages. The controls send their requests through `ComputerBridge` and pass
 * each answer to `applyStatusSnapshot`, while the callback given to `status.draw` renders from
 * snapshots. `codeWanted` is kept between draws: `enterCode` sets it, and a paired snapshot clears
 * it.
 */
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { ComputerRole } from '../../core/saved-settings.ts'
import { HOSTED_PAGES } from '../../core/service-contract.ts'
import type { BridgeStatus } from '../../core/status.ts'
import {
  byId,
  setButtonKind,
  setFlag,
  setState,
  setText,
  setValue,
  show,
  statusLineOn,
} from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'

export interface ComputerBridge {
  pairComputer(code: string, deviceName: string): Promise<BridgeStatus>
  setMode(mode: ComputerRole): Promise<BridgeStatus>
}

function renderConnection(status: BridgeStatus): void {
  const { paired, serverOnline, deviceName } = status
  setState(byId('paired'), paired ? 'good' : 'waiting', paired ? 'Connected' : 'Not connected')
  setText(
    byId('pairedHelp'),
    paired ? deviceName || 'Linked to your creator profile.' : 'Connect it securely to your creator profile below.',
  )
  // Before pairing there is no connection to miss, so the card says 'Waiting' instead of reporting
  // an outage.
  const unreachable = paired ? 'Unavailable' : 'Waiting'
  setState(byId('server'), serverOnline ? 'good' : 'waiting', serverOnline ? 'Online' : unreachable)
  const serviceHelp = serverOnline
    ? 'Your profile and your platforms are up to date.'
    : 'Your connection is kept. The app tries again by itself.'
  setText(byId('serverHelp'), paired ? serviceHelp : 'Available after this computer is connected.')
  renderTikTok(status)
}

/**
 * The cases go in order. A connected reader wins; one that was started but isn't connected reads
 * 'Waiting'; at rest, a known handle reads 'Set up' and a missing one 'Not connected'.
 */
function renderTikTok({ directTikTok, activePlatforms, readerHealth }: BridgeStatus): void {
  const { connected, handle } = directTikTok
  // Whoever started it is told what it still waits for.
  const waits = !connected && activePlatforms.includes('tiktok')
  const resting = handle ? 'Set up' : 'Not connected'
  const unread = waits ? 'Waiting' : resting
  const use = handle ? `The LIVE of ${handle} is read while you stream.` : 'Only needed for TikTok chat.'
  // The reader's detail counts only while it waits. Without one, the text about the use of TikTok
  // stands in.
  const help = (waits && readerHealth.tiktok?.detail) || use
  setState(byId('tiktokStatus'), connected ? 'good' : waits ? 'waiting' : 'quiet', connected ? 'Observing' : unread)
  setText(byId('tiktokStatusHelp'), connected ? `Reading the LIVE page of ${handle}.` : help)
}

const digitsOf = (text: string) => text.replace(/\D/g, '')

function mountPairing({ status, navigation, frame }: Shell, bridge: ComputerBridge): void {
  const form = byId<HTMLFormElement>('pairingForm')
  const code = byId<HTMLInputElement>('code')
  const deviceName = byId<HTMLInputElement>('deviceName')
  const pair = byId<HTMLButtonElement>('pair')
  const outcome = statusLineOn(byId('pairingStatus'))

  /** The filled button appears once it can do something. */
  const complete = () => code.value.length === 8
  code.addEventListener('paste', (event) => {
    // The field would cut "1234 5678" short before the blank is taken out.
    const digits = digitsOf(event.clipboardData?.getData('text') ?? '')
    // Anything but a full code is left to the browser's own paste, after which the input listener
    // takes out what isn't a digit.
    if (digits.length !== code.maxLength) return
    event.preventDefault()
    code.value = digits
    // Setting `value` from a script fires no event, so without this the button would keep the look
    // it had before the paste.
    code.dispatchEvent(new Event('input'))
  })
  code.addEventListener('input', () => {
    setValue(code, digitsOf(code.value))
    setButtonKind(pair, complete() ? 'primary' : 'secondary')
  })
  form.addEventListener('submit', async (event) => {
    event.preventDefault()
    // An incomplete code only changes the button's look and doesn't disable it, so the form can be
    // submitted too early.
    if (!complete()) {
      outcome.say('Enter all eight digits of the pairing code.', 'bad')
      code.focus()
      return
    }
    // Has to be read before the request, as the route may change while the answer is awaited.
    const began = navigation.route
    setFlag(pair, 'disabled', true)
    outcome.say('Connecting this computer…')
    try {
      status.applyStatusSnapshot(await bridge.pairComputer(code.value, deviceName.value))
      // Only success empties the field. After a failure the code stays, so that it can be
      // corrected and sent again.
      code.value = ''
      outcome.say('')
      frame.announce('This computer is connected.', false)
      // The rest of the window knows it before the answer is here, and the creator may have gone on.
      if (navigation.route === began) navigation.openSidebarRoute('command')
    } catch (error) {
      outcome.say(
        friendlyBridgeError(error, 'This computer could not be connected. Check the code and try again.'),
        'bad',
      )
    } finally {
      setFlag(pair, 'disabled', false)
    }
  })
}

function mountRole({ status }: Shell, bridge: ComputerBridge): void {
  const mode = byId<HTMLSelectElement>('mode')
  const outcome = statusLineOn(byId('roleStatus'))

  mode.addEventListener('change', async () => {
    // Being disabled also marks the choice as pending: the draw callback in `mountComputerCards`
    // leaves a disabled field alone, so a snapshot that arrives meanwhile can't undo what was
    // picked.
    setFlag(mode, 'disabled', true)
    outcome.say('')
    try {
      status.applyStatusSnapshot(await bridge.setMode(mode.value as ComputerRole))
    } catch (error) {
      outcome.say(friendlyBridgeError(error, 'The role could not be saved. Try again.'), 'bad')
      // No draw touched the field during the request, so the refused choice is taken back here: to
      // the role of the current snapshot, or to 'tavrin' before there is one.
      setValue(mode, status.current?.mode ?? 'tavrin')
    } finally {
      setFlag(mode, 'disabled', false)
    }
  })
}

export interface ComputerCards {
  /** Shows where to type a pairing code. Most creators connect through their browser instead. */
  enterCode(): void
}

/** The cards about this computer, which stand in the page's own markup. */
export function mountComputerCards(shell: Shell, bridge: ComputerBridge): ComputerCards {
  const { status, navigation, settings } = shell
  let codeWanted = false
  mountPairing(shell, bridge)
  mountRole(shell, bridge)
  // In the creator's own browser: there they may be signed in already.
  byId('openControlCenter').addEventListener('click', () =>
    window.open(settings.controlCenterOrigin + HOSTED_PAGES.dashboard, '_blank', 'noopener'),
  )
  byId('manageProfile').addEventListener('click', () => navigation.openSidebarRoute('account-profile'))

  status.draw((snapshot) => {
    renderConnection(snapshot)
    // This can only switch the wish off. Once a paired snapshot has cleared it, a later unpaired
    // one doesn't bring the card back until `enterCode` is called again.
    codeWanted &&= !snapshot.paired
    show(byId('connectionCard'), snapshot.paired)
    show(byId('pairingCard'), codeWanted)
    show(byId('pairedCard'), snapshot.paired)
    show(byId('roleCard'), snapshot.paired)
    show(byId('manageProfile'), navigation.offers('account-profile'))
    const mode = byId<HTMLSelectElement>('mode')
    if (!mode.disabled) setValue(mode, snapshot.mode)
  })

  return {
    enterCode() {
      // The flag takes effect at the next draw and keeps the card open through those that follow.
      // The card is also shown directly, because a hidden one can't be scrolled to and its field
      // can't take the focus.
      codeWanted = true
      show(byId('pairingCard'), true)
      byId('pairingCard').scrollIntoView({ block: 'nearest' })
      // Focusing would otherwise scroll by itself and could undo the position just chosen for the
      // whole card.
      byId('code').focus({ preventScroll: true })
    },
  }
}
