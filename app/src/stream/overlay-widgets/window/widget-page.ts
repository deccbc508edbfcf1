import { element } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { ProjectDraft } from '../preview-messages.ts'
import { linkInspector } from './link-inspector.ts'
import type { StudioWidget, WidgetPage } from './studio-widgets.ts'

export interface StartedWidgetPage extends WidgetPage {
  /** A part of the widget's page. */
  readonly home: HTMLElement
  /** Holds the cards, wherever they are. */
  readonly settings: HTMLElement
  /** Whether the creator has them before them. */
  readonly isOpen: boolean
  /** Shows these fields in the preview of whoever has borrowed them. */
  preview(fields: ProjectDraft): void
  /** Leads to them from the widget's place in the editor. */
  inspector(label: string): NonNullable<StudioWidget['inspector']>
}

export interface WidgetPageOptions {
  route: string
  /** Draws the settings, which have come into view. */
  opened(): void
}

export function createWidgetPage(
  { navigation, frame }: Pick<Shell, 'navigation' | 'frame'>,
  { route, opened }: WidgetPageOptions,
): StartedWidgetPage {
  const settings = element('div', { class: 'cardStack' })
  const home = element('div', {}, settings)
  let borrower: (fields: ProjectDraft) => void = () => {}
  return {
    home,
    settings,
    get isOpen() {
      return navigation.route === route || !home.contains(settings)
    },
    preview: (fields) => borrower(fields),
    lendTo(place, preview) {
      borrower = preview
      frame.makeCards(route)
      place.append(settings)
      opened()
    },
    takeBack() {
      borrower({})
      borrower = () => {}
      home.append(settings)
    },
    inspector: (label) => linkInspector(label, () => settings.scrollIntoView()),
  }
}
