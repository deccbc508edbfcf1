import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { firstWordsOf } from '../../../stream/overlay-projects/overlay-project.ts'
import type { BroadcastWorkspaceData, outputBridge } from '../../output/bridge.ts'
import type { BroadcastSceneEdit } from '../../output/scene-edit.ts'
import { wantedMode } from '../start-intent.ts'
import type { StudioFields, StudioState } from './studio-state.ts'

const LOADED = 'Offline · saved project loaded. Preview selection does not change live output.'
const LOADING = 'Loading your saved project…'
const NOT_LOADED = 'Saved project could not load. Select Reload saved project to try again.'

export type SceneBridge = Pick<BridgeOf<typeof outputBridge>, 'broadcastWorkspace' | 'saveBroadcastScene'>

/** The other scenes greet before a show, amid it or after it. */
const isShow = (id: string) => firstWordsOf(id) === ''

/** Whoever begins with “Starting Soon” must be able to begin the show. */
function usualBeside(project: string, scenes: readonly { id: string }[]): string {
  const others = scenes.filter(({ id }) => id !== project)
  const usual = others.find(({ id }) => (isShow(project) ? id === 'brb' : isShow(id)))
  return (usual ?? others[0])?.id ?? project
}

type Place = Pick<StudioFields, 'project' | 'editCanvas'>

/** The creator's saved projects, as streams are made of them. */
export class SceneStore {
  /** How the last load went, for the creator. */
  words = ''
  readonly #studio: StudioState
  readonly #bridge: SceneBridge
  readonly #saved: () => void
  #loads = 0
  #visit: { to: Place; from: Place } | undefined

  constructor(studio: StudioState, bridge: SceneBridge, saved = () => {}) {
    this.#studio = studio
    this.#bridge = bridge
    this.#saved = saved
  }

  get loading(): boolean {
    return this.words === LOADING
  }

  async load(): Promise<void> {
    const studio = this.#studio
    const isCurrent = studio.scope()
    this.#loads += 1
    const load = this.#loads
    const isNewest = () => isCurrent() && load === this.#loads && studio.now.visible
    this.words = LOADING
    this.#visit = undefined
    studio.changed.tellNow()
    try {
      const data = await this.#bridge.broadcastWorkspace()
      if (!isNewest() || data.creatorId !== studio.creator) return
      this.words = LOADED
      this.take(data)
    } catch {
      if (!isNewest()) return
      this.words = NOT_LOADED
      studio.set({ data: undefined, loadFailed: true })
    }
  }

  take(data: BroadcastWorkspaceData): void {
    const { now } = this.#studio
    const { scenes, activeScene, canvasFormat } = data.config
    const has = (id: string) => scenes.some((scene) => scene.id === id)
    const project = has(now.project) ? now.project : activeScene
    const secondProject = has(now.secondProject) ? now.secondProject : usualBeside(project, scenes)
    const show = now.show && has(now.show.project) && has(now.show.second) ? now.show : undefined
    // The same projects keep their identity, by which a start that waits knows that nothing has changed.
    const same = now.data && JSON.stringify(now.data) === JSON.stringify(data)
    this.#studio.set({ data: same ? now.data : data, loadFailed: false, project, secondProject, show })
    // Until there are outputs, which say it themselves, a stream has the format that its creator designs.
    if (!now.project && !wantedMode(now.status)) this.#studio.chooseMode(canvasFormat)
  }

  choose(project: string): void {
    const studio = this.#studio
    this.#visit = undefined
    // What was said last is about the scene that is left.
    studio.set({ ...this.#pairWith(project), ...(studio.sending ? { notice: '' } : { consent: false }) })
  }

  /**
   * The show stays ready beside whatever greets before, amid or after it. Back on it, the same scene is ready again as
   * before, unless the creator has named another meanwhile.
   */
  #pairWith(project: string): Partial<StudioFields> {
    const { project: left, secondProject: second, data, show: last } = this.#studio.now
    if (project === left) return {}
    const usual = (id: string) => usualBeside(id, data?.config.scenes ?? [])
    const show = isShow(left) ? left : (last?.project ?? usual(left))
    const beside = isShow(left) || second !== show ? second : (last?.second ?? usual(show))
    const secondProject = isShow(project) && project !== beside ? beside : show
    return { project, secondProject, show: { project: show, second: beside } }
  }

  /** Leads to where something has to be mended. Once that is saved, the creator is back where they were. */
  visit(to: Place): void {
    const { project, editCanvas } = this.#studio.now
    const from = this.#visit?.from ?? { project, editCanvas }
    this.#go(to)
    this.#visit = { to, from }
  }

  #go({ project, editCanvas }: Place): void {
    this.choose(project)
    this.#studio.set({ editCanvas })
  }

  /** Answers whether that ends a visit; fails with the sentence that refused it. */
  async save(edit: Omit<BroadcastSceneEdit, 'creatorId'>): Promise<boolean> {
    const studio = this.#studio
    const isCurrent = studio.scope()
    studio.set({ savingScene: true, consent: false })
    try {
      const data = await this.#bridge.saveBroadcastScene({ creatorId: studio.creator, ...edit })
      this.#saved()
      if (!isCurrent() || data.creatorId !== studio.creator) return false
      const visit = this.#visit
      const ends = visit?.to.project === edit.projectId && visit.to.editCanvas === edit.format
      if (ends) this.#go(visit.from)
      this.take(data)
      return ends
    } finally {
      if (isCurrent()) studio.set({ savingScene: false })
    }
  }
}
