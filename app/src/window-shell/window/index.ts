export { placeChildren, replaceKeyedChildren } from '@qiv/events/keyed-children'
export { mountAppearance } from './appearance-page.ts'
export type { ConfirmInApp } from './confirm-in-app.ts'
export { createShell } from './create-shell.ts'
export * from './elements/dom.ts'
export { containHistory } from './elements/history-pager.ts'
export { createIcon } from './elements/icon.ts'
export { onceAtATime } from './elements/once-at-a-time.ts'
export { createOptionsMenu, type OptionsMenu, optionsOpenedEvent } from './elements/options-menu.ts'
export { type PageStorage, pageStorage } from './elements/page-storage.ts'
export * from './elements/pieces.ts'
export { markStatusRegion } from './elements/status-region.ts'
export type { NavigationControlEntry } from './navigation/navigation-search.ts'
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
export { createMascotOrb, tavrinBrandWelcome } from './tavrin-brand.ts'
