/*
 * Mounts the whole studio in a fake window, lets a stream go live there, leaves for another route
 * and then lets the stream fail. The header must tell of it, although leaving the studio counts as
 * having seen earlier failures.
 */
import { expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { LiveView } from '../../../evening/live-screen/window/index.ts'
import type { BroadcastLiveStateEvent } from '../../live/bridge.ts'
import { openFakeStudio } from './fake-studio.ts'
import { type BroadcastStudioOptions, mountBroadcastStudio } from './index.ts'

test('whoever has left the studio, where the chat stood beside the picture, is told that their stream has stopped', async () => {
  // A mark left in the session that an ended stream was seen would keep the failure silent.
  sessionStorage.clear()
  const { shell, push } = openFakeWindow()
  const { bridge: studio, main } = openFakeStudio()
  let tell = (_event: BroadcastLiveStateEvent) => {}
  const known: Record<string, unknown> = {
    ...studio,
    onBroadcastLiveState(listener: typeof tell) {
      tell = listener
    },
  }
  // Names that the fake studio lacks answer with a function that resolves to undefined, so
  // mounting can call the bridge freely.
  const bridge = new Proxy(known, { get: (all, name: string) => all[name] ?? (async () => undefined) })
  const viewChanged = new Listeners<LiveView | undefined>()
  // Reports the view as it docks: 'dock' with a host, undefined without one, and so never
  // 'compact'.
  const dock = vi.fn((host?: HTMLElement) => void viewChanged.tell(host && 'dock'))
  mountBroadcastStudio(
    shell,
    bridge as never,
    {
      live: { dock, viewChanged },
      editing: { changed: new Listeners(), load: async () => {} },
      onStream: { setOnAir() {} },
      stream: { followBroadcast() {}, provideEarlierEnd() {} },
      details: { provideBroadcastDetails() {} },
      hosted: {},
    } as unknown as BroadcastStudioOptions,
  )
  // Gives the test another route to leave the studio for.
  shell.navigation.provide('command', { panel: 'localPanel' })
  push({ paired: true, creatorId: 'nina' })
  await wait(0)
  const become = (phase: 'live' | 'failed') => {
    const live = phase === 'live'
    // Changed before the event is told, so whoever asks for the status because of it finds the
    // same phase.
    main.status.live = { ...main.status.live, phase, live, liveSince: 0 }
    tell({ creatorId: 'nina', sessionId: 'session', lifecycleId: 'life', attempt: 1, phase, live, ended: !live })
  }

  shell.navigation.openSidebarRoute('broadcast')
  expect(dock).toHaveBeenLastCalledWith(expect.any(HTMLElement))
  become('live')
  shell.navigation.openSidebarRoute('command')
  expect(dock).toHaveBeenLastCalledWith(undefined)
  // The failure comes after leaving, so it is news that nobody has seen in the studio.
  become('failed')
  const header = document.querySelector<HTMLElement>('#headerTrouble')!
  await wait(0)
  expect([header.hidden, header.textContent]).toEqual([false, expect.stringContaining('Your stream has stopped.')])
})
