import { mediaWidget } from '../../overlay-widgets/overlay/media-widget.ts'
import { breakWallWidget } from '../../scenes/overlay/break-wall-widget.ts'
import { runWidgets } from './run-widgets.ts'

/** "Background", behind the game. */
runWidgets([breakWallWidget, mediaWidget(({ plane }) => plane === 'backdrop')])
