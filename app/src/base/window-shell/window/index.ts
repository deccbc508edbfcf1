export type { ChatScope, ChatView } from './chat-view.ts'
export { createShell } from './create-shell.ts'
export { followStorage } from './follow-storage.ts'
export { focusWorkspaceHeading } from './navigation/workspace-heading-focus.ts'
export type {
  PanelName,
  RoutePage,
  Shell,
} from './shell.ts'
export type { StatusView } from './status-view.ts'
export type { StreamSession } from './stream-session.ts'
export { createMascotOrb, tavrinBrandWelcome } from './tavrin-brand.ts'
export type { Trouble, TroubleMend, TroubleSource } from './troubles.ts'
