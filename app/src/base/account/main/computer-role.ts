/*
 * Switches the operating mode from an unchecked value in a fixed order: validate, save, tell the
 * listeners, announce.
 */
import type { Listeners } from '../../core/listeners.ts'
import type { Core } from '../../core/main/index.ts'
import { type ComputerRole, computerRoles } from '../../core/saved-settings.ts'

const names: Record<ComputerRole, string> = { tavrin: 'Tavrin', bridge: 'Bridge-only', combined: 'Combined' }

export async function chooseRole(
  { settings, status }: Pick<Core, 'settings' | 'status'>,
  changed: Listeners<ComputerRole>,
  wanted: unknown,
): Promise<void> {
  const mode = computerRoles.find((role) => role === wanted)
  if (!mode) throw new Error('Choose a valid operating mode.')
  // If saving rejects, neither the listeners nor the status hear of a mode that was not kept.
  await settings.change({ mode })
  await changed.tell(mode)
  status.say(`${names[mode]} mode is active.`)
}
