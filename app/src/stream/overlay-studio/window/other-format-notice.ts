/*
 * Counts what the project's other canvas format holds that the open one lacks, and shows a card
 * only while there is something to bring over. Drawing and adding both rely on
 * addOtherFormatItems: drawing keeps just the count, while a press works out the scene afresh and
 * hands it to editing.changeAll.
 */
import { createButton, element, setText, show, sparingly } from '../../../base/page-tools/window/index.ts'
import { addOtherFormatItems, otherFormat } from '../../overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { withProject } from '../../overlay-projects/project-list.ts'
import { projectsOpen, type StudioCard, type StudioTools } from './studio-card.ts'

const COUNT_PAUSE = 400

/** Says what only the project's other format shows, and brings it over. */
export function createOtherFormatNotice(tools: StudioTools, buttonId?: string): StudioCard {
  const { editing } = tools
  const words = element('p')
  const add = createButton('', 'secondary', addMissing, buttonId ? { id: buttonId } : {})
  const root = element('section', { class: 'card noticeCard' }, words, add)
  let counted: { project: OverlayStudioScene; added: number } | undefined

  function missing(): number {
    const { project } = editing
    // The project object itself is the key, so drawing the same one again costs no second count.
    // This holds as long as a changed project is a new object and not the old one altered in
    // place.
    if (counted?.project !== project) counted = { project, added: addOtherFormatItems(project).added }
    return counted.added
  }

  function addMissing(): void {
    const { scene, added } = addOtherFormatItems(editing.project)
    // The card is drawn sparingly and can lag behind, so a press may find nothing left to add.
    if (added === 0) return
    editing.changeAll((config) => withProject(config, scene), `${added} items added to ${scene.canvasFormat} · saving…`)
  }

  function draw(): void {
    const count = projectsOpen(tools) ? missing() : 0
    show(root, count > 0)
    if (count === 0) return
    const other = otherFormat(editing.project.canvasFormat)
    const items = count === 1 ? '1 item' : `${count} items`
    setText(
      words,
      `${items} from this project's ${other} layout ${count === 1 ? 'is' : 'are'} not shown here. Add them below, then arrange them for this canvas.`,
    )
    setText(add, `Add missing ${other} artwork & widgets`)
  }

  // Counting looks at everything that both formats show, too much for each step of a drag.
  return { root, update: sparingly(draw, COUNT_PAUSE) }
}
