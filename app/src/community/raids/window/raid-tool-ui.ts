import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { RaidPlatform } from '../raid-request.ts'
import { RaidController, type RaidControllerDeps } from '../raid-tool-state.ts'
import { createRaidRow, type RaidRow } from './raid-row.ts'

const NOTE =
  "Twitch raids start here. Kick doesn't let other apps start raids: record the raid here, then open your Kick stream dashboard and choose Raid Channel. Kick needs at least 5 viewers and allows 2 raids per 24 hours."

export interface RaidToolDeps extends Omit<RaidControllerDeps, 'changed' | 'creatorChanged'> {
  /** Leads to the control that connects the platform. */
  openConnection(platform: RaidPlatform): void
}

export interface RaidTool {
  readonly root: HTMLElement
  /** What somebody may want to reach first, the best first. */
  readonly targets: readonly HTMLElement[]
  /** The tool was shown. */
  open(): void
  /** Another creator is there. */
  reset(): void
  /** Records a Kick raid that the creator speaks of. Answers the sentence to tell them. */
  recordKick(spoken: string): Promise<string>
}

const isUsable = (control: HTMLElement) =>
  control.isConnected && !control.matches(':disabled') && !control.closest('[hidden]')

/** The raid tool's face. Everything that it shows comes from its controller's view. */
export function createRaidTool({ openConnection, ...deps }: RaidToolDeps): RaidTool {
  let ticking: ReturnType<typeof setInterval> | undefined
  const controller = new RaidController({ ...deps, changed: () => draw(), creatorChanged: forgetTyped })
  const state = element('p', { class: 'raidState', role: 'status', hidden: true })
  const retry = createButton('Try again', 'secondary', () => controller.retry(), { hidden: true })

  const createRow = (
    platform: RaidPlatform,
    send: (typed: string) => Promise<boolean>,
    back: () => Promise<boolean>,
  ) => {
    const row: RaidRow = createRaidRow(platform, {
      send: (typed) =>
        void keepFocus(row, async () => {
          const sent = await send(typed)
          if (!sent && !controller.isBusy(platform)) row.input.focus()
        }),
      takeBack: () => void keepFocus(row, back),
      connect: () => openConnection(platform),
    })
    return row
  }
  const twitch = createRow(
    'twitch',
    (typed) => controller.startTwitch(typed),
    () => controller.cancelTwitch(),
  )
  const kick = createRow(
    'kick',
    (typed) => controller.recordKick(typed),
    () => controller.undoKick(),
  )
  const note = element('p', { class: 'caption raidNote', text: NOTE })
  const root = element(
    'div',
    { class: 'raidTool' },
    state,
    retry,
    element('div', { class: 'raidRows' }, twitch.root, kick.root),
    note,
  )

  /** A button that can't be pressed while it works drops the focus, which comes back to where the creator was. */
  async function keepFocus(row: RaidRow, press: () => Promise<unknown>): Promise<void> {
    const { activeElement } = root.ownerDocument
    const before = activeElement instanceof HTMLElement && root.contains(activeElement) ? activeElement : undefined
    await press()
    if (!before || root.contains(root.ownerDocument.activeElement)) return
    const next = [before, row.primary, row.input].find(isUsable)
    next?.focus({ preventScroll: true })
  }

  function forgetTyped(): void {
    for (const { input } of [twitch, kick]) input.value = ''
  }

  function draw(): void {
    const { view } = controller
    setText(state, view.state)
    // Where nobody is connected, the Live screen says so for all of its tools.
    show(state, view.state !== '' && deps.creator() !== '')
    show(retry, view.retry)
    twitch.draw(view.twitch)
    kick.draw(view.kick)
    show(note, view.twitch.shown)
    if (controller.ticking) ticking ??= setInterval(draw, 1000)
    else {
      clearInterval(ticking)
      ticking = undefined
    }
  }
  draw()

  return {
    root,
    targets: [twitch.input, twitch.connect, kick.input, kick.connect, retry],
    open: () => controller.open(),
    reset: () => controller.reset(),
    recordKick(spoken) {
      kick.input.value = spoken
      return controller.recordKickByVoice(spoken)
    },
  }
}
