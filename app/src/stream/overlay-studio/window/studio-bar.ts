/*
 * Builds the bar that picks the open project and format and offers undo, redo and saving, and ties
 * undo and redo to the keyboard. Choices go straight to `editing`, and nothing here keeps a copy
 * of the project: `update` reads everything back from `editing`, `shell` and `onStream` and
 * redraws from that. `undoByKeys` stands apart from the bar and works on the same `editing`, as
 * long as its caller says that the studio is shown.
 */
import { pressedLetter } from '../../../base/core/pressed-letter.ts'
import {
  createButton,
  createSelect,
  element,
  optionsOf,
  setFlag,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import { FROM_THE_NEXT } from '../../overlay-projects/on-air.ts'
import { createSaveControl } from '../../overlay-projects/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { createFormatChoice } from '../../overlay-widgets/window/index.ts'
import { projectsOpen, type StudioCard, type StudioTools } from './studio-card.ts'

const NEW_PROJECT = '__new__'

/**
 * Which project and format is open, the way back, whether all is saved, and whether viewers see it: on top of every page of
 * the studio. The editor has its `links` at hand; elsewhere their page is offered while viewers see something else.
 */
export function createStudioBar(tools: StudioTools, links?: HTMLElement): StudioCard {
  const { editing, shell, onStream } = tools
  const toLinks = createButton('Broadcaster links', 'secondary', () =>
    shell.navigation.openSidebarRoute('overlay-output'),
  )
  const project = createSelect([], openProject, { 'aria-label': 'Project', class: 'studioProject' })
  const format = createFormatChoice(
    (chosen) => void editing.open(editing.config.activeScene, chosen, `${formatNames[chosen]} opened · saving…`),
  )
  const undo = createButton('Undo', 'secondary', () => editing.undo(), { title: 'Ctrl+Z' })
  const redo = createButton('Redo', 'secondary', () => editing.redo(), { title: 'Ctrl+Shift+Z' })
  const root = element(
    'section',
    { class: 'card studioBar', 'aria-label': 'Project, format and saving' },
    project,
    format.root,
    element('div', { class: 'actions' }, undo, redo),
    links,
    toLinks,
    createSaveControl(editing, onStream),
  )
  // The ids and names that the select was last filled with, as text. Empty at first, which no JSON
  // text equals, so the first draw fills the select.
  let listed = ''

  function openProject(id: string): void {
    if (id !== NEW_PROJECT) {
      editing.open(id, undefined, 'Project selected · saving…')
      return
    }
    // The browser has already selected the entry for a new project, which is no project, so the
    // select goes back to the open one.
    project.value = editing.config.activeScene
    shell.navigation.openSidebarRoute('overlay-projects')
    shell.navigation.focusFoundControl('#overlayNewSceneName')
  }

  function drawProjects(): void {
    const { scenes, activeScene } = editing.config
    const names = JSON.stringify(scenes.map(({ id, name }) => [id, name]))
    // Updates come with every change, and new options would disturb a list that is just being
    // used. A renamed project counts as a difference too.
    if (names !== listed) {
      const options = optionsOf(scenes)
      project.replaceChildren(...options, element('option', { value: NEW_PROJECT, text: '+ New project…' }))
    }
    listed = names
    // Only after the options: a select can't take a value that none of them has.
    setValue(project, activeScene)
  }

  return {
    root,
    update() {
      const open = projectsOpen(tools)
      show(root, open)
      if (!open) return
      const { route } = shell.navigation
      // Has to come before the button, which reads `links.hidden` to decide whether it's needed.
      if (links) show(links, route === 'overlay-editor')
      show(
        toLinks,
        route !== 'overlay-output' &&
          (!links || links.hidden) &&
          !['', FROM_THE_NEXT].includes(onStream.unseenProject()),
      )
      drawProjects()
      format.choose(editing.project.canvasFormat)
      setFlag(undo, 'disabled', !editing.canUndo)
      setFlag(redo, 'disabled', !editing.canRedo)
    },
  }
}

const writes = 'input:not([type=checkbox], [type=radio], [type=range]), textarea, select'

/**
 * The usual keys for the way back, wherever the focus is: what was just removed has taken it along. In a text field they
 * belong to the text.
 */
export function undoByKeys(isShown: () => boolean, editing: StudioTools['editing']): void {
  // The listener is never removed, so this is called once for a document; two listeners that are
  // both shown would undo twice for one key press.
  document.addEventListener('keydown', (event) => {
    const { ctrlKey, metaKey, shiftKey, altKey, target } = event
    const letter = pressedLetter(event)
    // Ctrl+Z undoes, Ctrl+Shift+Z and Ctrl+Y redo, with Cmd as well as Ctrl. Alt is left out
    // because AltGr can arrive as Ctrl and Alt together.
    if (altKey || !(ctrlKey || metaKey) || !['y', 'z'].includes(letter)) return
    if (!isShown() || document.querySelector('dialog:modal')) return
    if (target instanceof Element && target.matches(writes)) return
    // Only past the checks above, so that a text field keeps the browser's own undo.
    event.preventDefault()
    if (letter === 'y' || shiftKey) editing.redo()
    else editing.undo()
  })
}
