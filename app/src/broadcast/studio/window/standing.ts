import type { StateName } from '../../../base/page-tools/window/index.ts'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import { type BroadcastRecordingPhase, recordedSeconds } from '../../shared/recording-state.ts'

const twoDigits = (value: number) => String(Math.floor(value)).padStart(2, '0')

/** "1:02:07" */
function clock(seconds: number): string {
  const minutes = `${twoDigits((seconds / 60) % 60)}:${twoDigits(seconds % 60)}`
  return seconds < 3600 ? minutes : `${Math.floor(seconds / 3600)}:${minutes}`
}

function liveWords({ outputs: all, liveSince }: BroadcastOutputStatus['live']): [StateName, string] {
  // Those that the creator has ended are no trouble.
  const outputs = all.filter(({ phase }) => phase !== 'idle')
  const live = outputs.filter((output) => output.live && output.phase === 'live')
  if (live.length === 0) return ['waiting', outputs.some(({ reconnect }) => reconnect) ? 'Reconnecting' : 'Connecting']
  const time = liveSince === null ? '' : ` · ${clock(Math.max(0, (Date.now() - liveSince) / 1000))}`
  if (live.length < outputs.length) return ['waiting', `Live on ${live.length} of ${outputs.length} outputs${time}`]
  return ['good', live.length === 1 ? `You are live${time}` : `You are live on ${live.length} outputs${time}`]
}

/** Who stops before the first picture has been recorded gets no file. */
const recordingWords: Partial<Record<BroadcastRecordingPhase, [StateName, string]>> = {
  starting: ['waiting', 'Preparing your recording'],
  finalizing: ['waiting', 'Saving your recording'],
  unconfirmed: ['bad', 'End not confirmed'],
}

/** It ended by itself: an output that the creator has ended is idle. */
export function brokeOff({ phase, outputs }: BroadcastOutputStatus['live']): boolean {
  return phase === 'failed' && outputs.every((output) => output.phase === 'failed')
}

/** How the whole broadcast stands, in one glance. A stream that is past has nothing to say any more. */
export function standing(status: BroadcastOutputStatus | undefined, streamIsPast = false): [StateName, string] {
  if (!status) return ['quiet', 'Looking…']
  const { phase } = status.live
  if (phase === 'unconfirmed') return ['bad', 'End not confirmed']
  if (phase === 'stopping') return ['waiting', 'Ending your stream']
  if (phase === 'starting' || phase === 'live') return liveWords(status.live)
  if (status.recording.phase === 'recording') {
    return ['good', `Recording · ${clock(recordedSeconds(status.recording.progress) ?? 0)}`]
  }
  const recording = recordingWords[status.recording.phase]
  if (recording) return recording
  if (brokeOff(status.live) && !streamIsPast && !status.preview.active) {
    return ['bad', status.live.liveSince !== null ? 'Your stream has stopped' : 'Your stream didn’t start']
  }
  return status.preview.active ? ['info', 'Private preview'] : ['quiet', 'Offline']
}
