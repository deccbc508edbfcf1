import './design-packs.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createCard,
  createChoiceField,
  createOfferedField,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type CanvasFormat, canvasFormats } from '../../overlay-projects/widget-placement.ts'
import type { Studio, StudioCard } from '../../overlay-studio/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import type { designPacksBridge } from '../bridge.ts'
import type { DesignPackStatus } from '../design-pack.ts'
import { packControls } from './pack-rules.ts'

const texts = {
  loading: 'Loading your installed packs…',
  loaded: 'Ready. Installation and previews do not change your stream.',
  installing: 'Verifying and installing pack…',
  installed: 'Pack installed and verified. Preview it, then choose a project below.',
  choosing: 'Choose an QIV pack file…',
  notChosen: 'Installation cancelled.',
  imported: 'Pack file verified and installed.',
  saving: 'Choose where to save the pack file…',
  notSaved: 'Save cancelled.',
  saved: 'Pack file saved. Install it through Install from pack file on a compatible Tavrin.',
  removing: 'Removing pack…',
  removed: 'Pack removed. Countdown settings are kept; standard appearance is restored.',
  applying: 'Saving current edits, then adding the design to your selected project…',
  unsaved: 'Your current edits could not be saved. The pack was not added.',
  otherCreator: 'Your account changed. Reload pack status.',
  failed: 'Could not complete the action. Try Refresh pack status.',
} as const

type Bridge = BridgeOf<typeof designPacksBridge>

function createDesignPackCard({ tools }: Studio, bridge: Bridge): StudioCard {
  const { editing, shell } = tools
  const { status: account, navigation, frame } = shell
  const sample = element('div', { class: 'packSample', role: 'img', 'aria-label': 'A neon countdown at 05:00' })
  sample.append(
    element('div', { class: 'panel countdown neon' }, element('span', { class: 'countdownTime', text: '05:00' })),
  )
  const state = element('p', { id: 'countdownPackState' })
  const feedback = createStatusLine()
  const project = createOfferedField('Project', { id: 'countdownPackProject' })
  const formats = canvasFormats.map((value) => ({ value, label: formatNames[value] }))
  const format = createChoiceField<CanvasFormat>('Orientation', formats, { id: 'countdownPackFormat' })
  const button = (id: string, label: string, press: () => void, kind: 'secondary' | 'quiet' = 'secondary') =>
    createButton(label, kind, press, { id })
  const install = button('installCountdownPack', 'Install pack', () =>
    run(texts.installing, texts.installed, () => bridge.installDesignPack(creator!)),
  )
  const load = button('importCountdownPack', 'Install from pack file', () =>
    run(texts.choosing, texts.imported, () => bridge.importDesignPack(creator!), texts.notChosen),
  )
  const save = button('exportCountdownPack', 'Save pack file', () =>
    run(texts.saving, texts.saved, () => bridge.exportDesignPack(creator!), texts.notSaved),
  )
  const remove = button('removeCountdownPack', 'Remove', () => void askToRemove(), 'quiet')
  const refresh = button('retryCountdownPack', 'Refresh pack status', () => void read(), 'quiet')
  const apply = button('applyCountdownPack', 'Use it in this project', () => void use())
  const customize = button('customizeCountdownPack', 'Set up the countdown', () => openProject(), 'quiet')
  const root = createCard(
    {
      title: 'Neon Countdown',
      help: 'A neon clock for your starting scene, in your project’s color.',
      findBy: 'design packs, countdown designs',
    },
    element(
      'div',
      { class: 'packColumns' },
      sample,
      element(
        'div',
        { class: 'studioStack' },
        state,
        element('div', { class: 'actions' }, install, load, save, remove, refresh),
        element('div', { class: 'fieldRow' }, project.root, format.root),
        element('div', { class: 'actions' }, apply, customize),
        feedback.root,
      ),
    ),
  )
  let creator: string | undefined
  let known: DesignPackStatus | undefined
  let busy = false
  /** Rises with every action and every other creator: an older answer changes nothing any more. */
  let generation = 0

  function draw(): void {
    const {
      words,
      installed,
      can,
      install: label,
    } = packControls({
      ...{ paired: Boolean(creator), creatorId: creator ?? '', status: known, busy },
      project: project.read(),
    })
    setText(state, words)
    setText(install, label)
    show(remove, installed)
    setFlag(install, 'disabled', !can.install)
    for (const each of [load, save, remove]) setFlag(each, 'disabled', !can.manage)
    for (const each of [project, format]) each.enable(can.manage)
    setFlag(refresh, 'disabled', !can.refresh)
    setFlag(apply, 'disabled', !can.apply)
    setFlag(customize, 'disabled', !can.customize)
  }

  function accept(next: DesignPackStatus): void {
    if (next.creatorId !== creator) throw new Error(texts.otherCreator)
    const chosen = project.read()
    known = next
    project.offer(next.projects.map(({ id, name }) => element('option', { value: id, text: name })))
    project.write(next.projects.some(({ id }) => id === chosen) ? chosen : next.activeProject)
  }

  /** Answers whether the work was done, and nobody else is connected by then. */
  async function run(
    words: string,
    done: string,
    work: () => Promise<object | undefined>,
    cancelled = '',
  ): Promise<boolean> {
    if (busy) return false
    generation += 1
    const own = generation
    busy = true
    feedback.say(words)
    draw()
    try {
      const answer = await work()
      if (own !== generation) return false
      if (answer && 'installed' in answer) accept(answer as DesignPackStatus)
      const stopped = answer && 'cancelled' in answer
      feedback.say(stopped ? cancelled : done, stopped || done === texts.loaded ? 'quiet' : 'good')
      return !stopped
    } catch (error) {
      if (own === generation) feedback.say(friendlyBridgeError(error, texts.failed), 'bad')
      return false
    } finally {
      if (own === generation) {
        busy = false
        draw()
      }
    }
  }

  async function read(): Promise<void> {
    if (await run(texts.loading, texts.loaded, () => bridge.designPackStatus(creator!))) format.write(known!.format)
  }

  async function askToRemove(): Promise<void> {
    const question = 'Remove the Neon Countdown pack? Your countdowns keep their settings and look as usual again.'
    if (await frame.confirmInApp(question))
      await run(texts.removing, texts.removed, () => bridge.removeDesignPack(creator!))
  }

  function openProject(): void {
    editing.open(project.read(), format.read())
    navigation.openSidebarRoute('widget-countdown')
  }

  async function use(): Promise<void> {
    const wanted = { creatorId: creator!, projectId: project.read(), format: format.read() }
    const added = await run(texts.applying, '', async () => {
      if (!(await editing.save())) throw new Error(texts.unsaved)
      await bridge.applyDesignPack(wanted)
      await editing.load()
      return undefined
    })
    if (added) openProject()
  }

  project.root.addEventListener('change', draw)
  return {
    root,
    update() {
      if (account.creator === creator) return draw()
      generation += 1
      creator = account.creator
      known = undefined
      busy = false
      draw()
      if (creator) void read()
    },
  }
}

/** The design packs of the creator, on the page of the feature library. */
export function mountDesignPacks(studio: Studio, bridge: Bridge): void {
  studio.place(() => createDesignPackCard(studio, bridge), ['feature-library'], 1)
}
