/** "2:00": the time that is left. A second that has begun still counts. */
export function minutesAndSeconds(milliseconds: number): string {
  const seconds = Math.ceil(Math.max(0, milliseconds) / 1000)
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}

/** Milliseconds until the time that is left has a second less: a moment late, so that the second has surely turned. */
export function untilNextSecond(milliseconds: number): number {
  return (milliseconds % 1000) + 10
}
