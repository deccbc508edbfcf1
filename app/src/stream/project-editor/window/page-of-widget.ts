/*
 * Borrows the selected widget's own settings page while the editor's route is open. The loan is
 * checked again on each change of selection or route, and leaving the editor gives the page back.
 */
import { element, show } from '../../../base/page-tools/window/index.ts'
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import type { WidgetPage } from '../../overlay-widgets/window/index.ts'
import type { CanvasCard } from './canvas-card.ts'
import type { EditorTools } from './editor-tools.ts'

/** The settings on the selected widget's own page, for as long as it is selected here. */
export function createPageOfWidget(
  { widgets, selection, shell }: EditorTools,
  { showAlso }: Pick<CanvasCard, 'showAlso'>,
): StudioCard {
  const root = element('div', { class: 'pageOfWidget', hidden: true })
  let lent: WidgetPage | undefined

  function update(): void {
    const id = shell.navigation.route === 'overlay-editor' ? widgetOf(selection.key) : undefined
    const page = id && widgets.find(id)?.page
    // Repeated updates with the same page end here, so it isn't taken back and lent again.
    if (page === lent) return
    // The earlier page goes back before the next one moves into the same root.
    lent?.takeBack()
    lent = page
    show(root, page !== undefined)
    page?.lendTo(root, showAlso)
  }
  selection.onChange(update)
  shell.navigation.onRoute(update)
  return { root, update }
}
