export * from './dom.ts'
export * from './pieces.ts'
export type { Area, CardPlace, Frame, Navigation, PanelName, RoutePage, Shell, StatusView } from './shell.ts'
