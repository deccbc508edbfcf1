import type { Shell } from '../../../base/window-shell/window/index.ts'

export interface RecordingBridge {
  broadcastRecordingSeen(): void
}

export interface FollowRecordingOptions {
  inStudio(): boolean
  openStudio(): void
}

/** Says on every page how a recording has ended before its time. Answers what to call once the creator is in the studio. */
export function followRecording(
  { provideTrouble, status }: Pick<Shell, 'provideTrouble' | 'status'>,
  bridge: RecordingBridge,
  { inStudio, openStudio }: FollowRecordingOptions,
): () => void {
  provideTrouble(({ recordingTrouble }) => ({
    sentence: recordingTrouble,
    loses: 'saving',
    mend: { action: 'Open Broadcast Studio', mend: openStudio },
    onPage: inStudio(),
  }))
  const look = () => {
    if (status.current?.recordingTrouble && inStudio()) bridge.broadcastRecordingSeen()
  }
  status.draw(look)
  return look
}
