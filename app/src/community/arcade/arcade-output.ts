import { isRecord } from '../../base/core/normalize.ts'
import type { ModuleId } from '../../base/core/service-contract.ts'
import { type AlertEvent, CONTROL_PLATFORM } from '../../support/stream-events/alert-event.ts'
import { gameModule } from './arcade-games.ts'

const pointGames = ['Points Drop', 'Points Wheel']

/** Whether an event of a game may reach the stream; nothing for an event that is none. */
export function arcadeOutputAllowed(
  event: AlertEvent,
  allowed: (module: ModuleId, event: AlertEvent) => boolean,
): boolean | undefined {
  if ('arcadeGame' in event) {
    const module = gameModule(event.arcadeGame?.gameId)
    return module !== undefined && allowed(module, event)
  }
  if (event.platform !== CONTROL_PLATFORM || !pointGames.includes(event.eventType ?? '')) return undefined
  // Its points are a reward too.
  return allowed('rewards', event) && allowed('pointgames', event)
}

/** The round that viewers can join, as long as its game is switched on. */
export function arcadeRoundOutput(round: unknown, enabled: (module: ModuleId) => boolean): unknown {
  const module = isRecord(round) ? gameModule(round.gameId) : undefined
  return module && enabled(module) ? round : null
}
