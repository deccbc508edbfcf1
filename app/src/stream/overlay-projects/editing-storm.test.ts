/*
 * Plays random runs of edits, undos, saves, loads and changes of creator against `Editing`, and
 * compares it with a far simpler model. `FakeMain` holds back each request until the run decides
 * its fate, so answers come late, fail, or arrive after the creator has left. After each deed the
 * window must agree with the model of its creator whenever it is ready. At the end each creator is
 * visited once more until nothing is pending, and then what is saved must equal the model, too.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { dice } from '../../base/core/fake-dice.ts'
import { Editing } from './editing.ts'
import { addMediaToOverlayFormats } from './overlay-formats.ts'
import { layerOf, normalizeOverlayStudioAsset } from './overlay-studio-asset.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from './project-layout.ts'
import { withMediaOf } from './saved-media.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from './widget-placement.ts'
import { withEdit } from './with-edit.ts'

const creators = ['ann', 'ben', '']
const projects = ['live', 'starting', 'brb']
const fresh = normalizeOverlayStudioConfig({})

/** What the model knows of a configuration: which layout is open, and what is written in each project. */
interface Seen {
  open: string
  labels: Readonly<Record<string, string>>
}

/**
 * Flattens the labels to keys such as "live portrait", so that one comparison covers all projects
 * and formats, also those that aren't open.
 */
function seen({ activeScene, canvasFormat, scenes }: OverlayStudioConfig): Seen {
  const labels = scenes.flatMap(({ id, formatLayouts }) =>
    canvasFormats.map((format) => [`${id} ${format}`, formatLayouts[format].creatorLabel]),
  )
  return { open: `${activeScene} ${canvasFormat}`, labels: Object.fromEntries(labels) }
}

/** Every picture. Each is placed everywhere from the start, and nobody takes it away but by deleting it. */
function media({ assets, scenes }: OverlayStudioConfig) {
  // Sorted on both sides: which pictures there are counts here, not the order of the layers.
  const ids = assets.map(({ id }) => id).sort()
  for (const { formatLayouts } of scenes)
    for (const format of canvasFormats) expect(formatLayouts[format].layers.map(({ id }) => id).sort()).toEqual(ids)
  return ids
}

/** How editing ought to be: no answers, no saving, nothing in between. */
class Model {
  now = seen(fresh)
  #undo: Seen[] = []
  #redo: Seen[] = []
  #gesture: object | undefined

  get steps() {
    return [this.#undo.length > 0, this.#redo.length > 0]
  }

  change(next: Partial<Seen>, gesture?: object): void {
    const changed = { ...this.now, ...next }
    // A change without effect adds no step, keeps what can be redone and doesn't end a gesture.
    if (JSON.stringify(changed) === JSON.stringify(this.now)) return
    // Changes with the same gesture object share the step that the first of them made: three
    // writes in one drag push one state. Without a gesture each write pushes its own. The 41st
    // step drops the oldest.
    if (!gesture || gesture !== this.#gesture) this.#undo = [...this.#undo, this.now].slice(-40)
    this.#gesture = gesture
    this.#redo = []
    this.now = changed
  }

  /** Opens the other format of the same project: no step back. */
  turn(open: string): void {
    this.now = { ...this.now, open }
    // A write that goes on with the same drag after this begins a new step.
    this.#gesture = undefined
  }

  undo(): void {
    this.#step(this.#undo, this.#redo)
  }

  redo(): void {
    this.#step(this.#redo, this.#undo)
  }

  forgetSteps(): void {
    this.#undo = []
    this.#redo = []
    this.#gesture = undefined
  }

  /**
   * Moves one state between the stacks, in place; undo and redo differ only in which stack they
   * give first. The state that is left goes onto the other stack, so the opposite step can bring
   * it back.
   */
  #step(from: Seen[], to: Seen[]): void {
    const next = from.pop()
    if (!next) return
    to.push(this.now)
    this.now = next
    this.#gesture = undefined
  }
}

/**
 * Refused means that nothing was stored. Lost means that it was stored and the window hears of an
 * error all the same, so it can't know which of the two happened.
 */
type Fate = 'answered' | 'refused' | 'lost'

/** The main process: answers when it is told to, and may be with another creator before the window hears of it. */
class FakeMain {
  creator = 'ann'
  readonly saved = new Map(creators.map((creator) => [creator, fresh]))
  /**
   * Each configuration that was answered, at the index that went out as its `revision`. A save
   * sends that number back, which gives `withEdit` the state that the edit was based on.
   */
  readonly #shown: OverlayStudioConfig[] = []
  readonly counted = new Map(creators.map((creator) => [creator, 0]))
  #pictures = 0
  readonly #asked: ((fate: Fate) => void)[] = []

  get busy(): boolean {
    return this.#asked.length > 0
  }

  overlayStudioConfig = (creator: string) => this.#ask(creator, (saved) => saved)
  saveOverlayStudio = (edit: Partial<OverlayStudioConfig>, creator: string) => {
    const { revision, ...sent } = structuredClone(edit)
    // The change runs when the request is answered, not when it is made, so `saved` includes
    // whatever was counted or chosen in between.
    return this.#ask(creator, (saved) => withEdit(saved, sent, this.#shown[Number(revision)]))
  }

  /** The creator chooses a picture, or deletes the one that they chose first. */
  changeMedia(): void {
    const saved = this.saved.get(this.creator)!
    const [first] = saved.assets
    this.#pictures += 1
    const picture = normalizeOverlayStudioAsset({
      id: `6f0c1c8e-0000-4000-8000-${String(this.#pictures).padStart(12, '0')}`,
      fileName: `6f0c1c8e-0000-4000-8000-${String(this.#pictures).padStart(12, '0')}.png`,
      mimeType: 'image/png',
    })!
    // Every second call drops the oldest picture, if there is one, instead of adding. With a
    // single creator, call 1 adds picture 1, call 2 removes it and call 3 adds picture 3.
    const assets = first && this.#pictures % 2 === 0 ? saved.assets.slice(1) : [...saved.assets, picture]
    const scenes = saved.scenes.map((scene) => addMediaToOverlayFormats(scene, layerOf(picture)))
    this.saved.set(this.creator, withMediaOf(saved, { ...saved, assets, scenes }))
  }

  /** A feature counts something in a project that the window may be editing. */
  count(project: string, format: OverlayStudioCanvasFormat): void {
    const saved = this.saved.get(this.creator)!
    const goalCurrent = projectLayout(saved, project, format).goalCurrent + 1
    this.saved.set(this.creator, { ...saved, ...withLayoutFields(saved, project, format, { goalCurrent }) })
    this.counted.set(this.creator, this.counted.get(this.creator)! + 1)
  }

  answer(roll: number, fate: Fate): void {
    // Any waiting request may be answered first; a roll of 0 takes the oldest. With none waiting,
    // `splice` gives an empty list and nothing happens.
    const [answer] = this.#asked.splice(Math.floor(roll * this.#asked.length), 1)
    answer?.(fate)
  }

  #show(creator: string): number {
    // `push` gives the new length, so the first answer gets revision 0.
    return this.#shown.push(this.saved.get(creator)!) - 1
  }

  #ask(creator: string, change: (saved: OverlayStudioConfig) => OverlayStudioConfig): Promise<OverlayStudioConfig> {
    return new Promise((resolve, reject) => {
      this.#asked.push((fate) => {
        // Compared when the answer is given: a request for a creator who has left since is
        // refused, whatever its fate was to be.
        if (fate === 'refused' || creator !== this.creator) return reject(new Error('Refused.'))
        // Stored before the fate is looked at again, which is what makes a lost answer differ from
        // a refusal.
        this.saved.set(creator, change(this.saved.get(creator)!))
        if (fate === 'lost') reject(new Error('Lost.'))
        else resolve(structuredClone({ ...this.saved.get(creator)!, revision: this.#show(creator) }))
      })
    })
  }
}

async function settle(): Promise<void> {
  // Promises go on without the fake clock, one link of a chain in each round. A chain of more than
  // twelve links would be checked too early.
  for (let turn = 0; turn < 12; turn += 1) await undefined
}

async function play(seed: number): Promise<void> {
  const roll = dice(seed)
  const pick = <Entry>(entries: readonly Entry[]) => entries[Math.floor(roll() * entries.length)]!
  const main = new FakeMain()
  const kept = new Map<string, string>()
  // Kept as JSON, so a restored draft shares no objects with the one that was left. The `null`
  // that a complete save writes is read as `undefined`, which means that there is no draft.
  const editing = new Editing(main, {
    read: (key) => JSON.parse(kept.get(key) ?? 'null') ?? undefined,
    write: (key, value) => Boolean(kept.set(key, JSON.stringify(value))),
  })
  const models = new Map(creators.map((creator) => [creator, new Model()]))
  // Follows the creator whom the window has open, which may still be the previous one after
  // `main.creator` has changed.
  const model = () => models.get(editing.creator)!
  let wasReady = false
  let drag = {}
  let written = 0

  function write(): void {
    const { now } = model()
    written += 1
    // Names the creator and a running number: no write repeats a label, and one that ends up with
    // somebody else is recognised.
    const text = `${editing.creator}'s ${written}`
    if (roll() < 0.4) drag = {}
    const gesture = pick([undefined, drag])
    if (editing.change(() => ({ creatorLabel: text }), undefined, gesture)) {
      const [project] = now.open.split(' ')
      // The label belongs to both formats of a project, though just one of them is open.
      const both = canvasFormats.map((format) => [`${project} ${format}`, text])
      model().change({ labels: { ...now.labels, ...Object.fromEntries(both) } }, gesture)
    }
  }

  function open(): void {
    const [project, format] = [pick(projects), pick(canvasFormats)]
    // Has to be read before `open` changes the active project. Turning the format of the same
    // project is no step back; going to another project is one.
    const turns = project === editing.config.activeScene
    if (!editing.open(project, format)) return
    if (turns) model().turn(`${project} ${format}`)
    else model().change({ open: `${project} ${format}` })
  }

  function step(direction: 'undo' | 'redo'): void {
    if (editing.ready) model()[direction]()
    editing[direction]()
  }

  /** Nothing is refused and nobody leaves. */
  const calm = seed % 3 === 0
  const fates = ['answered', 'answered', 'answered', 'refused', 'lost'] as const
  const answer = () => main.answer(roll(), calm ? 'answered' : pick(fates))
  const hear = () => editing.creatorChanged(main.creator)
  // Repeated entries weigh more: of the 16, three write and three answer. The clock moves by up to
  // 1500 ms against an autosave pause of 900, so some saves start and others are still waiting
  // when the next deed comes.
  const deeds = [
    ...[write, write, write, open, () => step('undo'), () => step('undo'), () => step('redo')],
    ...[answer, answer, answer, () => vi.advanceTimersByTime(roll() * 1500)],
    ...[() => void editing.save(), () => void editing.load(), hear],
    () => {
      main.changeMedia()
      void editing.load()
    },
    () => {
      // Unless the run is calm, half of these turns count something, 30 % choose a creator (0.5 ×
      // 0.6) and 20 % do nothing.
      if (calm || roll() < 0.5) main.count(pick(projects), pick(canvasFormats))
      else if (roll() < 0.6) main.creator = pick(creators)
    },
  ]

  async function check(): Promise<void> {
    await settle()
    // The first load of a draft clears its steps, so the model forgets its own at the moment when
    // `ready` turns true. Its labels stay, because unsaved changes outlive the load.
    if (editing.ready && !wasReady) model().forgetSteps()
    wasReady = editing.ready
    if (!editing.ready) return
    expect(seen(editing.config)).toEqual(model().now)
    expect([editing.canUndo, editing.canRedo]).toEqual(model().steps)
  }

  async function comeToRest(): Promise<void> {
    do {
      while (main.busy) {
        main.answer(0, 'answered')
        await check()
      }
      // Longer than the autosave pause, so a save that was still waiting starts now; if it asks
      // for something, the loop goes round again.
      vi.advanceTimersByTime(1000)
      await check()
    } while (main.busy)
  }

  hear()
  for (let turn = 0; turn < 60; turn += 1) {
    const { creator } = editing
    pick(deeds)()
    // The flag spoke for the draft before; the new creator's has yet to load.
    if (creator !== editing.creator) wasReady = false
    await check()
  }

  for (const creator of [main.creator, ...creators]) {
    main.creator = creator
    // Before `hear`, which replaces the creator that this compares with.
    wasReady &&= creator === editing.creator
    hear()
    await comeToRest()
    if (!editing.ready || editing.state.loadFailed) {
      void editing.load()
      await comeToRest()
    }
    const { failed, restoredDraft } = editing.state
    // Neither a failed save nor a restored draft is saved by itself, so the run has to ask.
    if (failed || restoredDraft) {
      void editing.save()
      await comeToRest()
    }
    // `ready` may be true at rest; every other flag, such as `dirty` or `saving`, has to be false.
    const { ready: _, ...state } = editing.state
    expect(Object.values(state)).not.toContain(true)
    const saved = main.saved.get(creator)!
    expect(seen(saved)).toEqual(model().now)
    expect(media(editing.config)).toEqual(media(saved))
    const countedIn = (format: OverlayStudioCanvasFormat) =>
      saved.scenes.reduce((sum, { formatLayouts }) => sum + formatLayouts[format].goalCurrent, 0)
    // Each count was made in one format, yet both must reach the full number, as the two formats
    // share it. A save that wrote back an older number would make the sum too small.
    expect(canvasFormats.map(countedIn)).toEqual(canvasFormats.map(() => main.counted.get(creator)))
  }
}

afterEach(() => void vi.useRealTimers())

/**
 * Six tests of 50 seeds each cover seeds 0 to 299, of which every third is calm.
 */
const storms = [0, 50, 100, 150, 200, 250]

test.for(storms)(
  'whatever comes late or gets lost, no change does, none reaches another creator (%i)',
  async (first) => {
    vi.useFakeTimers()
    vi.spyOn(console, 'error').mockImplementation(() => {})
    for (let seed = first; seed < first + 50; seed += 1) {
      await play(seed).catch((error) => {
        throw new Error(`With seed ${seed}: ${error.message}`, { cause: error })
      })
    }
  },
)
