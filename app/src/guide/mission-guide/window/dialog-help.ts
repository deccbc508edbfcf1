import { createButton } from '../../../base/page-tools/window/index.ts'

/** They answer questions themselves, or are part of a page. */
const WITHOUT = '.qivMissionGuide, #navigationSearch, .featureLibraryInline'

/** Puts a way to help into every dialog as it opens. */
export function offerHelpInDialogs(open: () => void): void {
  document.addEventListener(
    'beforetoggle',
    (event) => {
      const dialog = event.target
      if (!(dialog instanceof HTMLDialogElement) || (event as ToggleEvent).newState !== 'open') return
      if (dialog.closest(WITHOUT) || dialog.querySelector('[data-dialog-tavrin]')) return
      dialog.append(createButton('Ask Tavrin', 'secondary', open, { 'data-dialog-tavrin': '' }))
    },
    true,
  )
}
