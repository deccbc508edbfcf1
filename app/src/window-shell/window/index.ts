export { mountAppearance } from './appearance-page.ts'
export type { ConfirmInApp } from './confirm-in-app.ts'
export { createShell } from './create-shell.ts'
export * from './dom.ts'
export { containHistory } from './history-pager.ts'
export { createIcon } from './icon.ts'
export { replaceKeyedChildren } from './keyed-children.ts'
export type { NavigationControlEntry } from './navigation-search.ts'
export { createOptionsMenu, type OptionsMenu, optionsOpenedEvent } from './options-menu.ts'
export { type PageStorage, pageStorage } from './page-storage.ts'
export * from './pieces.ts'
export type {
  Area,
  CardPlace,
  Frame,
  Navigation,
  PanelName,
  RoutePage,
  Shell,
  StatusView,
  StreamSession,
} from './shell.ts'
export { markStatusRegion } from './status-region.ts'
export { createMascotOrb, tavrinBrandWelcome } from './tavrin-brand.ts'
