/*
 * Draws a button for each project, a choice of the scene to have ready beside the chosen one, and
 * what there is to say about loading. Everything shown is read anew from the studio's state at
 * each drawing. A press on a scene or on Edit goes to the deeds, Reload goes to the scene store,
 * and the second scene is written straight into the state. What is on air follows the monitored
 * scenes, so choosing another project to edit doesn't move that mark.
 */
import {
  createButton,
  createField,
  createSelect,
  element,
  placeChildren,
  setAttribute,
  setFlag,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import { canvasesOf } from '../../devices/broadcast-plan.ts'
import { isRecordingRunning, liveCanvases } from '../start-intent.ts'
import type { SceneStore } from './scene-store.ts'
import type { StudioState } from './studio-state.ts'

export interface SceneDeeds {
  choose(id: string): void
  edit(): void
}

interface SceneButton {
  root: HTMLButtonElement
  name: HTMLElement
  badge: HTMLElement
}

/** The creator's projects as the scenes of a stream, with what is on air. */
export class SceneList {
  readonly root: HTMLElement
  readonly #studio: StudioState
  readonly #scenes: SceneStore
  readonly #deeds: SceneDeeds
  readonly #list = element('div', { class: 'broadcastScenes' })
  readonly #buttons = new Map<string, SceneButton>()
  readonly #reload: HTMLButtonElement
  readonly #edit: HTMLButtonElement
  readonly #words = element('p', { class: 'statusLine', role: 'status' })
  /**
   * Fields are made before the constructor's body runs, so #studio is still unset here. The
   * callback reads it only once something is chosen.
   */
  readonly #second = createSelect([], (secondProject) => this.#studio.set({ secondProject }))
  readonly #secondField = createField('Also ready', this.#second)

  constructor(studio: StudioState, scenes: SceneStore, deeds: SceneDeeds) {
    this.#studio = studio
    this.#scenes = scenes
    this.#deeds = deeds
    this.#reload = createButton('Reload saved project', 'secondary', () => void scenes.load())
    this.#edit = createButton('Edit scene', 'quiet', deeds.edit)
    this.#secondField.title = 'You can change to this scene while you are live.'
    this.root = element(
      'section',
      { class: 'broadcastPart broadcastSceneList', 'aria-label': 'Scenes' },
      element('header', { class: 'cardHead' }, element('h3', { text: 'Scenes' }), this.#edit),
      this.#list,
      this.#secondField,
      this.#words,
      this.#reload,
    )
  }

  draw(): void {
    const { data, project, secondProject, savingScene, busy, loadFailed } = this.#studio.now
    const scenes = data?.config.scenes ?? []
    // Buttons of projects that are gone would otherwise stay in the map. Without data there are no
    // scenes, and all are dropped. A Map allows deleting while its keys are walked.
    for (const id of this.#buttons.keys()) if (scenes.every((scene) => scene.id !== id)) this.#buttons.delete(id)
    const buttons = scenes.map(({ id, name }) => {
      // A known scene keeps its element, so a redraw changes its texts and attributes instead of
      // making a new button.
      const button = this.#buttons.get(id) ?? this.#createButton(id)
      this.#buttons.set(id, button)
      setText(button.name, name)
      setText(button.badge, this.#badgeOf(id))
      setAttribute(button.root, 'aria-pressed', String(id === project))
      setAttribute(button.root, 'data-on-air', this.#isOnAir(id) ? 'true' : undefined)
      setFlag(button.root, 'disabled', savingScene)
      return button.root
    })
    placeChildren(this.#list, buttons)
    setFlag(this.#edit, 'disabled', !project || !data || savingScene)
    show(this.#reload, loadFailed)
    // Nobody's project is loaded without a creator, whatever was said to the last one.
    const words = data || !this.#studio.creator ? '' : this.#scenes.words
    setText(this.#words, words)
    show(this.#words, words !== '')
    // A start prepares the second scene along with the first, so it can't be changed while
    // something is busy or running.
    this.#drawSecond(scenes, secondProject, busy || this.#studio.running)
    show(this.#secondField, scenes.length > 1)
    setAttribute(this.root, 'data-sending', this.#studio.sending ? 'true' : undefined)
  }

  #drawSecond(scenes: readonly { id: string; name: string }[], chosen: string, locked: boolean): void {
    const { project } = this.#studio.now
    // The chosen project stands for having no second scene: picking "No other" stores the
    // project's own id as the second one.
    const entries = scenes.map(({ id, name }) => [id, id === project ? 'No other' : name])
    const known = [...this.#second.options].map(({ value, text }) => [value, text])
    // Compared with the options on the page, so that a redraw without news leaves the list alone.
    if (JSON.stringify(known) !== JSON.stringify(entries)) {
      this.#second.replaceChildren(...entries.map(([value, text]) => element('option', { value, text })))
    }
    // Comes after the options, since a select can only take a value that one of them has.
    setValue(this.#second, chosen)
    setFlag(this.#second, 'disabled', locked)
  }

  #createButton(id: string): SceneButton {
    const name = element('span')
    const badge = element('small', { class: 'caption' })
    const root = createButton('', 'quiet', () => this.#deeds.choose(id), { class: 'quiet broadcastSceneChoice' })
    root.append(name, badge)
    return { root, name, badge }
  }

  /** The canvases on which viewers see it now. */
  #canvasesOnAir(id: string): string[] {
    const { status, monitoredCanvases, monitoredScene } = this.#studio.now
    // A canvas without a scene of its own shows the common one. If both canvases are live, the
    // common scene is "live" and portrait has "pause", then "live" is on air in landscape and
    // "pause" in portrait.
    return [...liveCanvases(status)].filter((canvas) => (monitoredCanvases[canvas] ?? monitoredScene) === id)
  }

  #isOnAir(id: string): boolean {
    const { status, monitoredScene } = this.#studio.now
    return this.#canvasesOnAir(id).length > 0 || (isRecordingRunning(status?.recording.phase) && monitoredScene === id)
  }

  #badgeOf(id: string): string {
    const { status, monitoredScene, project, mode } = this.#studio.now
    const canvases = this.#canvasesOnAir(id)
    // The canvases are named only if the mode has several: "On Air · landscape + portrait" there,
    // plain "On Air" with a single one.
    const onAir =
      canvases.length > 0 && ['On Air', ...(canvasesOf(mode).length > 1 ? [canvases.join(' + ')] : [])].join(' · ')
    // The word appears in the phase "recording" alone, while the on-air mark is set in every phase
    // that counts as running.
    const recording = status?.recording.phase === 'recording' && monitoredScene === id && 'Recording'
    return [onAir, recording, id === project && 'Editing'].filter(Boolean).join(' · ')
  }
}
