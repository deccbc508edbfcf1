/*
 * Puts the studio page into the window and connects it with its surroundings: live news,
 * recording, broken streams, stream details, the chat dock and the overlay editor. The route
 * drives most of it: opening shows the page and marks the creator as present, leaving undoes both.
 * A second path leads from the studio to the editor to arrange a scene, and back through a button
 * that saves first. Both paths check the creator, who may change at any moment.
 */
import './studio.css'
import { createButton, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import type { StreamDetails } from '../../../evening/stream-reports/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import { ArrangedScene } from './arranged-scene.ts'
import { type BrokenStreamBridge, createBrokenStreamNotice } from './broken-stream-notice.ts'
import { followLive, type LiveBridge } from './follow-live.ts'
import { followRecording, type RecordingBridge } from './follow-recording.ts'
import { StreamDetailsDialog, type StreamDetailsOptions } from './stream-details-dialog.ts'
import { StudioPage, type StudioPageOptions } from './studio-page.ts'

const PANEL = 'broadcastPanel'
const ROUTE = 'broadcast'

export interface BroadcastStudioOptions {
  live: Pick<LiveScreen, 'dock' | 'viewChanged'>
  editing: Editing
  onStream: OnStream
  stream: Pick<MountedStreamSession, 'followBroadcast' | 'provideEarlierEnd'>
  details: Pick<StreamDetails, 'provideBroadcastDetails'>
  hosted: StreamDetailsOptions['hosted']
}

type StudioBridge = StudioPageOptions['bridge'] &
  LiveBridge &
  RecordingBridge &
  BrokenStreamBridge & {
    copyDiagnostics(text: string): Promise<unknown>
  }

/** The page on which a creator goes live and records without other software. */
export function mountBroadcastStudio(shell: Shell, bridge: StudioBridge, options: BroadcastStudioOptions): void {
  const { navigation, frame, status } = shell
  const { live, editing, onStream, stream, details, hosted } = options
  // Stays undefined until the frame calls createPage, so callbacks that may run earlier reach it
  // with a question mark.
  let page: StudioPage | undefined
  const openStudio = () => navigation.openSidebarRoute(ROUTE)
  const news = followLive(shell, bridge, { stream, onStream, openStudio, changed: () => page?.refresh() })
  const brokenStreamSeen = createBrokenStreamNotice(shell, bridge, { stream, openStudio })
  const lookAtRecording = followRecording(shell, bridge, { inStudio: () => news.inStudio, openStudio })
  const detailsDialog = new StreamDetailsDialog({
    panel: frame.panel('controlPanel'),
    hosted,
    creator: () => status.creator,
    allowed: () => navigation.route === ROUTE && status.connected,
  })
  details.provideBroadcastDetails(() => void detailsDialog.open())

  function createPage(): HTMLElement {
    const made = new StudioPage({
      bridge,
      overlayOrigin: shell.settings.overlayOrigin,
      edit: openEditor,
      sceneSaved: () => void editing.load(),
      openStreamDetails: () => detailsDialog.open(),
      openSearch: navigation.openSearch,
      openReport: () => navigation.openSidebarRoute('after-stream'),
      copyReport: bridge.copyDiagnostics,
      // The page must not report a shown dock from within its constructor, because made has no
      // value until that returns.
      dockShown: (shown) => live.dock(shown ? made.dock : undefined),
    })
    page = made
    return made.root
  }

  /** Whose scene is being arranged, so that the way back is theirs alone. */
  let editedFor = ''
  const arranged = new ArrangedScene(editing)
  const back = createButton('Return to Broadcast', 'primary', () => void returnToStudio(), {
    class: 'primary broadcastReturn',
  })
  // Hidden from the start; the route listener below decides when it appears.
  show(back, false)

  function openEditor(project: string, canvas: 'landscape' | 'portrait'): void {
    // If the scene can't be opened the creator stays in the studio, and the way back keeps its
    // earlier owner.
    if (!arranged.open(project, canvas)) return
    // Has to be set before the route changes, since the route listener reads it to decide on the
    // button.
    editedFor = status.creator
    navigation.openSidebarRoute('overlay-editor')
  }

  async function returnToStudio(): Promise<void> {
    // Kept in a constant, because editedFor could be set anew while the save is awaited.
    const creator = editedFor
    if (!status.connected || status.creator !== creator) return
    // Keeps a second press from starting another save while this one runs.
    back.disabled = true
    const saved = await editing.save('Saving scene for Broadcast…')
    back.disabled = false
    // The creator is compared once more after the wait. A save that fails leaves them in the
    // editor with their changes.
    if (saved && status.creator === creator) openStudio()
  }

  frame.place(back, { panel: 'overlayStudioPanel', routes: ['overlay-editor'], order: 1 })
  frame.place(createPage, { panel: PANEL, routes: [ROUTE] })
  navigation.provide(ROUTE, {
    panel: PANEL,
    ownHeading: true,
    opened() {
      // Comes first, because the recording follower asks for this value through its callback.
      news.setInStudio(true)
      brokenStreamSeen()
      lookAtRecording()
      page?.show(status.creator)
      // Not awaited: the page is already shown and loads again only if arranging has changed
      // something.
      void arranged.leave().then((changed) => changed && page?.reload())
    },
    left() {
      news.setInStudio(false)
      detailsDialog.close()
      page?.hide()
    },
  })
  // Behind the narrow window nobody sees the studio, and the way back leads to the Live screen.
  live.viewChanged.add((view) => {
    // Other views leave the studio as it is. The route doesn't change here, so left() can't be
    // relied on for this.
    if (view !== 'compact') return
    page?.hide()
    news.setInStudio(false)
  })
  navigation.onRoute((route) =>
    show(back, route === 'overlay-editor' && editedFor !== '' && editedFor === status.creator),
  )
  status.draw((_, { creator, creatorChanged }) => {
    if (!creatorChanged) return
    // The open dialog belongs to the previous creator, so it closes before the page turns to the
    // new one.
    detailsDialog.close()
    page?.setCreator(creator)
  })
}
