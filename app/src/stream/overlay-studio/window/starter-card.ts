/*
 * Offers the starters as tiles and keeps one of them chosen, for either of two uses. Creating adds
 * a project at once through editing.changeAll, while starting the open one over goes through
 * replaceDesign, which asks first and answers later. The choice is shared by both, and choose is
 * the one place that changes it, together with the pressed tile and the texts beside it.
 */
import {
  createButton,
  createCard,
  createTextField,
  element,
  onceAtATime,
  onFirstClick,
  setAttribute,
  setText,
} from '../../../base/page-tools/window/index.ts'
import { type OverlayStarter, overlayStarters } from '../../overlay-projects/overlay-starters.ts'
import { MOST_PROJECTS } from '../../overlay-projects/overlay-studio-config.ts'
import {
  LONGEST_PROJECT_NAME,
  projectFromStarter,
  projectName,
  restartedFrom,
  withNewProject,
} from '../../overlay-projects/project-list.ts'
import { createLayoutPicture } from '../../overlay-projects/window/index.ts'
import { fundraiserStays } from './fundraiser-stays.ts'
import { freshProjectId, fullList } from './project-cards.ts'
import { createProjectStatus } from './project-status.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

function startersTitle({ name, format }: OverlayStarter): string {
  // A starter named “Duo” becomes “Duo · 9:16” in portrait and “Duo · 16:9” otherwise.
  return `${name} · ${format === 'portrait' ? '9:16' : '16:9'}`
}

function pictureOf({ name, format, description, positions }: OverlayStarter): HTMLElement {
  // Positions are stored as plain rows, so the order matters: ['chat', 70, 10, 25] means 70
  // across, 10 down and 25 wide, all in percent.
  const boxes = positions.map(([id, xPercent, yPercent, widthPercent]) => ({ id, xPercent, yPercent, widthPercent }))
  return createLayoutPicture(format, boxes, `${name} layout preview: ${description}`)
}

/** A new project, from one of the starters or from an empty canvas; or a new beginning for the one that is open. */
export function createStarterCard({ editing, replaceDesign }: StudioTools): StudioCard {
  // Needs at least one starter in the list; with none, the first call of choose would fail.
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
    onkeydown: ({ key, isComposing }: KeyboardEvent) => {
      // While text is being composed, as in Japanese input, Enter only accepts the suggestion and
      // must not create the project.
      if (key === 'Enter' && !isComposing) create()
    },
  })
  const status = createProjectStatus(editing)
  const apply = createButton('Use it for the open project', 'secondary', () => onceAtATime(apply, applyToOpen))
  const root = createCard(
    { id: 'overlayStarters', title: 'New project', help: 'Choose how it begins. Everything can be moved afterwards.' },
    element('ul', { class: 'projectTiles' }, ...tiles.map(({ button }) => element('li', {}, button))),
    element('div', { role: 'status' }, description, advice),
    element(
      'div',
      { class: 'newProject' },
      name.root,
      createButton('Create project', 'primary', onFirstClick(create)),
      apply,
    ),
    status.root,
  )

  function choose(starter: OverlayStarter): void {
    chosen = starter
    // Compares objects, so choose has to be given an entry of overlayStarters itself; a copy would
    // leave no tile pressed.
    for (const { starter: each, button } of tiles) setAttribute(button, 'aria-pressed', String(each === starter))
    setText(description, starter.description)
    setText(advice, starter.advice)
  }

  function create(): void {
    if (editing.config.scenes.length >= MOST_PROJECTS) {
      status.say(fullList, 'waiting')
      return
    }
    // What counts is the name that projectName returns, not the raw text; if nothing is left of
    // it, the field gets the focus for another try.
    const given = projectName(name.read())
    if (!given) {
      status.say('Enter a name for the new project first.', 'waiting')
      name.control.focus()
      return
    }
    const id = freshProjectId()
    const project = projectFromStarter(chosen, id, given)
    // When the change isn't taken, the typed name stays in the field; it is emptied only after the
    // project was added.
    if (!editing.changeAll((config) => withNewProject(config, project), `Created ${given} · saving automatically…`))
      return
    name.write('')
    status.say(`${given} is open now.`, 'good')
  }

  async function applyToOpen(): Promise<void> {
    // Kept for the whole run, because another tile can be chosen while the question stands. The
    // question, the change and the closing words then still speak of the same starter.
    const starter = chosen
    const { project } = editing
    await replaceDesign({
      question: `Start “${project.name}” over from ${starter.name}? This replaces its design in both canvas formats, also on stream. Restore before design change brings the old one back.${fundraiserStays(project, restartedFrom(starter, project))}`,
      // Works on the project that replaceDesign passes in after its save, which can be newer than
      // the one the question was written for.
      change: (open) => restartedFrom(starter, open),
      refused: 'The starter was not applied.',
      // The name here is the project's and hides the text field of the same name.
      done: ({ name }) => `${name} was started over from ${starter.name}.`,
      say: status.aboutOpenProject(),
    })
  }

  // Marks the first tile and fills in its texts before the card is shown. It has to come after the
  // tiles and both paragraphs exist, as choose writes to them.
  choose(chosen)
  return { root, update: status.update }
}
