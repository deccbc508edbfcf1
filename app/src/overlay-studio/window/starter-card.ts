/*
 * Builds the card that starts a new project. Pressing a tile makes its starter the chosen one,
 * marks the tile and shows the starter's description and advice; the button or Enter then takes
 * the typed name, builds a project from that starter and hands it to `editing`. Refusals and
 * success are told in the status line. The chosen starter is kept after a project is made, so the
 * next one begins from the same choice. `update` does nothing, as the open project has no bearing
 * on the tiles.
 */
import {
  createButton,
  createCard,
  createStatusLine,
  createTextField,
  element,
  setAttribute,
  setText,
} from '../../page-tools/window/index.ts'
import {
  createBlankOverlayProject,
  createOverlayStarterProject,
  type OverlayStarter,
  overlayStarters,
} from '../overlay-starters.ts'
import { MOST_PROJECTS } from '../overlay-studio-config.ts'
import { LONGEST_PROJECT_NAME, projectName, withNewProject } from '../project-list.ts'
import { createLayoutPicture } from './layout-picture.ts'
import { freshProjectId, fullList } from './project-cards.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

function startersTitle({ name, format }: OverlayStarter): string {
  return `${name} · ${format === 'portrait' ? '9:16' : '16:9'}`
}

/**
 * The positions are tuples in the order id, x, y, width; the picture wants them as named fields.
 */
function pictureOf({ name, format, description, positions }: OverlayStarter): HTMLElement {
  const boxes = positions.map(([id, xPercent, yPercent, widthPercent]) => ({ id, xPercent, yPercent, widthPercent }))
  return createLayoutPicture(format, boxes, `${name} layout preview: ${description}`)
}

/** A new project, from one of the starters or from an empty canvas. */
export function createStarterCard({ editing }: StudioTools): StudioCard {
  let chosen = overlayStarters[0]!
  const tiles = overlayStarters.map((starter) => {
    const title = startersTitle(starter)
    const button = element(
      'button',
      {
        class: 'projectTile',
        type: 'button',
        onclick: () => choose(starter),
        'aria-label': `Preview ${title}`,
        'data-starter': starter.id,
      },
      pictureOf(starter),
      element('strong', { text: title }),
    )
    return { starter, button }
  })
  const description = element('p')
  const advice = element('p', { class: 'help' })
  const name = createTextField('Name of the new project', {
    id: 'overlayNewSceneName',
    maxLength: LONGEST_PROJECT_NAME,
    placeholder: 'Friday night games',
    // An Enter that merely ends an input method's composition, as when typing Japanese, must not
    // create the project.
    onkeydown: ({ key, isComposing }: KeyboardEvent) => {
      if (key === 'Enter' && !isComposing) create()
    },
  })
  const status = createStatusLine()
  const root = createCard(
    { id: 'overlayStarters', title: 'New project', help: 'Choose how it begins. Everything can be moved afterwards.' },
    element('ul', { class: 'projectTiles' }, ...tiles.map(({ button }) => element('li', {}, button))),
    element('div', { role: 'status' }, description, advice),
    element('div', { class: 'newProject' }, name.root, createButton('Create project', 'primary', create)),
    status.root,
  )

  // Tiles are compared by identity, so `starter` has to be one of the objects in
  // `overlayStarters`; a copy would leave no tile pressed.
  function choose(starter: OverlayStarter): void {
    chosen = starter
    for (const { starter: each, button } of tiles) setAttribute(button, 'aria-pressed', String(each === starter))
    setText(description, starter.description)
    setText(advice, starter.advice)
  }

  function create(): void {
    // The limit comes before the name, so a full list is reported whatever has been typed.
    if (editing.config.scenes.length >= MOST_PROJECTS) {
      status.say(fullList, 'waiting')
      return
    }
    const given = projectName(name.read())
    if (!given) {
      status.say('Enter a name for the new project first.', 'waiting')
      name.control.focus()
      return
    }
    const id = freshProjectId()
    // The copy gets the given name, so the starter in the shared list keeps its own for the next
    // project.
    const project = chosen.blank
      ? createBlankOverlayProject(id, given, chosen.format)
      : createOverlayStarterProject({ ...chosen, name: given }, id)
    // When the change isn't taken, the typed name stays in its field and no success is told.
    if (!editing.changeAll((config) => withNewProject(config, project), `Created ${given} · saving automatically…`))
      return
    name.write('')
    status.say(`${given} is open now.`, 'good')
  }

  // Runs once the tiles and both paragraphs exist, to press the first tile and fill in its texts.
  choose(chosen)
  return { root, update() {} }
}
