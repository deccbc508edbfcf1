const started = new Set<number>()
let lastId = 0

/** Keeps count only; a headless machine has no screen to keep awake. */
export const powerSaveBlocker = {
  start(): number {
    started.add(++lastId)
    return lastId
  },
  stop(id: number): boolean {
    return started.delete(id)
  },
  isStarted(id: number): boolean {
    return started.has(id)
  },
}
