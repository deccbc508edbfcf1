import { chatWidget } from '../../chat/overlay/chat-widget.ts'
import { runWidgets } from './run-widgets.ts'

/** "Foreground & Sponsors". */
runWidgets([chatWidget])
