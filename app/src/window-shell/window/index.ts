export { createShell } from './create-shell.ts'
export type { NavigationControlEntry } from './navigation/navigation-search.ts'
export { focusWorkspaceHeading } from './navigation/workspace-heading-focus.ts'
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
