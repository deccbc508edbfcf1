import { element, setAttribute, setClass } from '../../../base/page-tools/window/index.ts'
import type { ProjectPreview } from '../../overlay-widgets/window/index.ts'
import {
  DesignPanel,
  type DesignParts,
  SceneLibrary,
  type SceneLibraryOptions,
} from '../../scene-library/window/index.ts'
import { placeItem } from './add-item.ts'
import type { EditorTools } from './editor-tools.ts'

export interface LookPlace {
  readonly root: HTMLElement
  readonly library: SceneLibrary
  readonly design: DesignPanel
  /** Closes what is open here. Answers whether something was. */
  close(): boolean
}

export interface LookPlaceOptions extends Pick<SceneLibraryOptions, 'chooseMedia' | 'added' | 'tell' | 'point'> {
  preview: ProjectPreview
  parts: DesignParts
  /** The button that opens the library. */
  button: HTMLElement
}

const MARGIN = 12
const LEAST_SHARE = 0.7
const LEAST_HEIGHT = 420

/** Where looks are found, tried and changed. While something is open here, it has the place of the item's settings. */
export function createLookPlace(editor: EditorTools, options: LookPlaceOptions): LookPlace {
  const { button, preview, parts, ...own } = options
  const root = element('div', { class: 'editorPlace', 'data-place': 'looks' })
  /** How far the page was scrolled before something opened here, and once it had its place. */
  let before = 0
  let since = 0
  /** The button that something was opened with. */
  let opener: Element | null = null

  /** Fills the window below the place, which comes to the top where little room is left there. */
  function fit(): void {
    if (!library.isOpen && !design.isOpen) return
    const room = () => innerHeight - root.getBoundingClientRect().top - MARGIN
    const page = root.closest('.panel')
    const isAbove = page !== null && root.getBoundingClientRect().top < page.getBoundingClientRect().top
    if (isAbove || room() < LEAST_SHARE * innerHeight) root.parentElement?.scrollIntoView()
    // In a narrow window it stands under the canvas.
    if (room() < LEAST_HEIGHT) root.scrollIntoView()
    const { scrollTop = 0 } = page ?? {}
    root.style.height = `${Math.max(LEAST_HEIGHT, Math.round(room()))}px`
    // A page that had become too short to stay where it was would go there now.
    page?.scrollTo({ top: scrollTop })
    since = scrollTop
  }
  addEventListener('resize', fit)

  function toggled(): void {
    const open = library.isOpen || design.isOpen
    const grid = root.parentElement
    const page = root.closest('.panel')
    if (!grid || !page) return
    const { scrollTop } = page
    if (!grid.classList.contains('adding')) {
      before = scrollTop
      opener = document.activeElement
    }
    setClass(grid, 'adding', open)
    if (open) fit()
    // Back to where the creator was, unless they have gone elsewhere meanwhile.
    else page.scrollTop = scrollTop === since ? before : scrollTop
    setAttribute(button, 'aria-expanded', String(library.isOpen))
    const { activeElement } = document
    const lost = root.contains(activeElement) || !grid.contains(activeElement)
    if (open || !lost) return
    const back = opener instanceof HTMLElement && opener !== document.body && opener.checkVisibility() ? opener : button
    back.focus({ preventScroll: true })
  }

  const library: SceneLibrary = new SceneLibrary({
    ...{ ...editor, ...own, toggled },
    place: (key) => placeItem(editor, key),
    customize(start) {
      library.close()
      design.open('project', start)
    },
  })
  const design: DesignPanel = new DesignPanel({
    ...editor,
    ...own,
    preview,
    parts,
    toggled,
    back: () => library.open('themes'),
  })
  root.append(library.root, design.root)

  function close(): boolean {
    const open = library.isOpen || design.isOpen
    library.close()
    design.close()
    return open
  }
  // The settings of what is selected stand in the same place.
  editor.selection.onChange(() => {
    if (!editor.selection.key) return
    library.close()
    design.putAway()
  })
  return { root, library, design, close }
}
