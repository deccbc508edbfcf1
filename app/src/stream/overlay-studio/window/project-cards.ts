/*
 * Makes two studio cards: tiles that open a project, and actions that rename, copy or delete the
 * open one. Both read the current state from editing whenever update runs, and change it only
 * through editing, so neither card has to know of the other. The text for a full list and the
 * maker of new ids are exported for other code that adds projects under the same limit.
 */
import './studio-pages.css'
import {
  allowUnless,
  createButton,
  createCard,
  createTextField,
  element,
  onFirstClick,
  placeChildren,
  setAttribute,
  setText,
} from '../../../base/page-tools/window/index.ts'
import { type OverlayStudioScene, UNNAMED } from '../../overlay-projects/overlay-project.ts'
import { completeOverlayWidgets } from '../../overlay-projects/overlay-starters.ts'
import { MOST_PROJECTS } from '../../overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import {
  copyOfProject,
  isBuiltIn,
  LONGEST_PROJECT_NAME,
  nameOfCopy,
  withNewProject,
  withoutProject,
} from '../../overlay-projects/project-list.ts'
import { createEditingForm, createLayoutPicture } from '../../overlay-projects/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { createProjectStatus } from './project-status.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

export const fullList = `You have ${MOST_PROJECTS} projects, and no more fit. Delete one that you no longer use.`

export const freshProjectId = () => `custom-${crypto.randomUUID()}`

/**
 * Pictures only the format that the project has open. The filter asks the completed layout, not
 * the stored one, so picture and filter work from the same widgets.
 */
function createTile(scene: OverlayStudioScene, press: () => void): HTMLElement {
  const { name, canvasFormat, formatLayouts } = scene
  const layout = completeOverlayWidgets(formatLayouts[canvasFormat])
  const shown = layout.widgets.filter(({ id }) => showsWidget(layout, id))
  return element(
    'li',
    {},
    element(
      'button',
      { class: 'projectTile', type: 'button', onclick: press },
      createLayoutPicture(canvasFormat, shown),
      element('strong', { text: name, title: name }),
      element('span', { class: 'caption', text: `${formatNames[canvasFormat]} · 3 browser outputs` }),
    ),
  )
}

/** All projects as small pictures; one press opens another. */
export function createProjectList({ editing }: StudioTools): StudioCard {
  const count = element('span', { class: 'caption' })
  const list = element('ul', { class: 'projectTiles' })
  const root = createCard({ title: 'Your projects', aside: count, findBy: 'scenes, layouts' }, list)
  /** A project that didn't change keeps its picture. */
  const tiles = new WeakMap<OverlayStudioScene, HTMLElement>()

  // Tiles are kept by scene object: a changed project comes as a new object and gets a new tile.
  // The weak keys let tiles go along with the scenes that nothing else holds.
  function tileOf(scene: OverlayStudioScene): HTMLElement {
    const known = tiles.get(scene)
    if (known) return known
    const tile = createTile(scene, () => {
      // Decided at the press, because a kept tile outlives many changes of the open project.
      if (scene.id !== editing.config.activeScene) editing.open(scene.id)
    })
    tiles.set(scene, tile)
    return tile
  }

  return {
    root,
    update() {
      const { scenes, activeScene } = editing.config
      placeChildren(list, scenes.map(tileOf))
      for (const scene of scenes) {
        const open = scene.id === activeScene ? 'true' : undefined
        // Marks the button inside the list item, which createTile puts there as its single child.
        // It is set again on each update, since a kept tile doesn't notice that another project
        // was opened.
        setAttribute(tileOf(scene).firstElementChild!, 'aria-current', open)
      }
      setText(count, `${scenes.length} of ${MOST_PROJECTS}`)
    },
  }
}

/** The name of the open project, and what can be done with it as a whole. */
export function createProjectActions({ editing, shell }: StudioTools): StudioCard {
  const fields = { name: createTextField('Project name', { id: 'studioSceneName', maxLength: LONGEST_PROJECT_NAME }) }
  const update = createEditingForm<{ name: string }>(editing, {
    fields,
    read: () => ({ name: editing.project.name }),
    edit({ name = '' }, gesture) {
      // A name of spaces alone trims to '' and so becomes UNNAMED; the project is never left with
      // an empty name by this form.
      editing.change(() => ({ name: name.trim() || UNNAMED }), undefined, gesture)
    },
  })
  const status = createProjectStatus(editing)
  const copy = createButton('Copy project', 'secondary', onFirstClick(copyProject))
  const remove = createButton('Delete project', 'quiet', () => void deleteProject(), { id: 'deleteOverlayScene' })
  const root = createCard(
    { title: 'This project' },
    fields.name.root,
    element('div', { class: 'actions' }, copy, remove),
    status.root,
  )

  function copyProject(): void {
    // Also holds when the list is already longer than the limit.
    if (editing.config.scenes.length >= MOST_PROJECTS) {
      status.say(fullList, 'waiting')
      return
    }
    const name = nameOfCopy(editing.project.name, editing.config)
    const project = copyOfProject(editing.project, freshProjectId(), name)
    editing.changeAll((config) => withNewProject(config, project), `Created ${name} · saving automatically…`)
    status.say(`${name} starts from the ${editing.project.canvasFormat} layout, in both formats.`, 'good')
  }

  async function deleteProject(): Promise<void> {
    const { project } = editing
    const { id, name } = project
    // Asked here as well as in update, so deleting doesn't depend on the button's state being
    // current.
    if (isBuiltIn(project)) return
    const question = `Delete the custom project “${name}”? Your local media library will remain available.`
    // The second half is evaluated only after the answer. Someone may have opened another project
    // while the question stood, and a yes to “A” must not be carried out then.
    if (!(await shell.frame.confirmInApp(question)) || editing.config.activeScene !== id) return
    editing.changeAll((config) => withoutProject(config, id), `Deleted ${name} · saving automatically…`)
  }

  return {
    root,
    update() {
      // This is the form's update from above, not a call to itself: a method's name is not in
      // scope in its own body.
      update()
      status.update()
      allowUnless(remove, isBuiltIn(editing.project) ? "Built-in starter projects can't be deleted." : '')
    },
  }
}
