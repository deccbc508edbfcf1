/*
 * Gives the chat widget's window its view of the open project and the means to alter it. `context`
 * gathers widget settings, stream state and project data into a new object at every call, while
 * `change` saves through `editing`. Both ask `openFormat` which layout they work on, so what is
 * shown and what is saved agree; `chooseFormat` writes nothing to the project and only sets what
 * they find next.
 */
import type { Shell } from '../../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../../stream/overlay-projects/editing.ts'
import { projectLayout } from '../../../../stream/overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat } from '../../../../stream/overlay-projects/widget-placement.ts'
import { projectOutput } from '../../../../stream/overlay-widgets/project-outputs.ts'
import type { OnStream } from '../../../../stream/overlay-widgets/window/index.ts'
import { type ChatWidgetChanges, chatWidgetSettings, withChatWidget } from '../../chat-widget-settings.ts'
import type { ChatWidgetContext } from './chat-widget-ui.ts'

export interface OpenLayout {
  context(): ChatWidgetContext
  change(change: Partial<ChatWidgetChanges>): Promise<void>
  chooseFormat(format: OverlayStudioCanvasFormat): void
}

/** The open project, as far as its chat goes: in the format that is open, until the creator chooses the other one here. */
export function createOpenLayout(
  { settings, status }: Pick<Shell, 'settings' | 'status'>,
  editing: Editing,
  onStream: Pick<OnStream, 'onAir' | 'unseen' | 'unseenProject'>,
) {
  // A choice holds only for the project and canvas format under which it was made. Once either
  // differs, `opened()` gives another text and `openFormat` goes back to the project's own format.
  // The choice isn't cleared, so it counts again if both return.
  let chosen: { format: OverlayStudioCanvasFormat; opened: string } | undefined
  const opened = () => `${editing.project.id} ${editing.project.canvasFormat}`
  const openFormat = () => (chosen?.opened === opened() ? chosen.format : editing.project.canvasFormat)

  const layout: OpenLayout = {
    context() {
      const { config } = editing
      const projectId = config.activeScene
      const format = openFormat()
      return {
        ...chatWidgetSettings(projectLayout(config, projectId, format), format),
        creatorId: status.creator,
        paired: status.creator !== '',
        ready: editing.ready,
        loadFailed: editing.state.loadFailed,
        onAir: onStream.onAir !== undefined,
        unseen: onStream.unseen('chat') || onStream.unseenProject(format),
        project: editing.project.name,
        projectId,
        format,
        accent: config.accentColor,
        source: projectOutput('foreground', settings.overlayOrigin, editing, format),
      }
    },
    async change(change) {
      // The format is read inside the callback, together with the config that is being changed.
      await editing.saveChange((config) => withChatWidget(config, openFormat(), change))
    },
    chooseFormat(format) {
      chosen = { format, opened: opened() }
    },
  }
  return layout
}
