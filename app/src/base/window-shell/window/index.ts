export type { ChatScope, ChatView } from './chat-view.ts'
export { createShell } from './create-shell.ts'
export { focusWorkspaceHeading } from './navigation/workspace-heading-focus.ts'
export type {
  PanelName,
  RoutePage,
  Shell,
  StatusView,
  StreamSession,
} from './shell.ts'
export { createMascotOrb, tavrinBrandWelcome } from './tavrin-brand.ts'
