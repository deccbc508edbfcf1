import { onTestFinished } from 'vitest'

/** Another process begins: `steadyNow` starts from what the computer's clock shows now, right or wrong. */
export function startFakeProcess(): void {
  Object.defineProperty(performance, 'timeOrigin', { configurable: true, value: Date.now() - performance.now() })
  onTestFinished(() => void Reflect.deleteProperty(performance, 'timeOrigin'))
}
