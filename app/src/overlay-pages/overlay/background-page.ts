import { runWidgets } from './run-widgets.ts'

/** "Background". */
runWidgets([])
