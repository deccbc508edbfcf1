import type { RemoteNavigation } from './remote-navigation.ts'

/** How long a failed page waits before it is opened again; the last delay holds for every later try. */
const RECOVERY_DELAYS = [2000, 5000, 10_000, 30_000, 60_000]

/** A page that fails sooner after it loaded was never really there, and its pauses go on growing. */
const PROVEN = 10_000

export interface RemoteRecovery {
  /** Opens the selected page again after a while, unless another one was selected by then. */
  scheduleRemoteRecovery(path: string): void
  cancelRemoteRecovery(): void
  /** A page loaded well: once it has lasted, the next failure starts with the shortest delay again. */
  recovered(): void
}

export function createRemoteRecovery(navigation: RemoteNavigation): RemoteRecovery {
  let timer: ReturnType<typeof setTimeout> | undefined
  let attempt = 0
  let loadedAt = Number.POSITIVE_INFINITY

  function cancelRemoteRecovery(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function forgetOldTrouble(): void {
    if (performance.now() - loadedAt >= PROVEN) attempt = 0
  }

  return {
    scheduleRemoteRecovery(path) {
      if (!path || timer || navigation.remoteNavigationInFlight || path !== navigation.requestedRemotePath) return
      forgetOldTrouble()
      loadedAt = Number.POSITIVE_INFINITY
      const selection = navigation.remoteNavigationId
      const delay = RECOVERY_DELAYS[Math.min(attempt, RECOVERY_DELAYS.length - 1)]
      attempt += 1
      timer = setTimeout(() => {
        timer = undefined
        if (selection !== navigation.remoteNavigationId || path !== navigation.requestedRemotePath) return
        void navigation.openRemotePath(path, { force: true, recovery: true })
      }, delay)
    },
    cancelRemoteRecovery,
    recovered() {
      cancelRemoteRecovery()
      forgetOldTrouble()
      loadedAt = performance.now()
    },
  }
}
