import { mediaWidget } from '../../overlay-widgets/overlay/media-widget.ts'
import { runWidgets } from './run-widgets.ts'

/** "Background", behind the game. */
runWidgets([mediaWidget(({ plane }) => plane === 'backdrop')])
