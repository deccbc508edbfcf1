import { amberTerminal } from './amber-terminal.ts'
import { arcticGlass } from './arctic-glass.ts'
import { aurora } from './aurora.ts'
import { autumnGlow } from './autumn-glow.ts'
import { blossom } from './blossom.ts'
import { blueprint } from './blueprint.ts'
import { chrome } from './chrome.ts'
import { comicBurst } from './comic-burst.ts'
import { emberForge } from './ember-forge.ts'
import { extraLife } from './extra-life.ts'
import { fireIce } from './fire-ice.ts'
import { letterpress } from './letterpress.ts'
import { midnightHalloween } from './midnight-halloween.ts'
import { neonPulse } from './neon-pulse.ts'
import { newYear } from './new-year.ts'
import type { DrawLook } from './stream-look.ts'
import { sunsetDrive } from './sunset-drive.ts'
import { tidePool } from './tide-pool.ts'
import { winterLights } from './winter-lights.ts'

/** How each design collection looks. */
export const streamLooks: Readonly<Record<string, DrawLook>> = {
  'neon-pulse': neonPulse,
  aurora,
  chrome,
  'fire-ice': fireIce,
  'ember-forge': emberForge,
  'arctic-glass': arcticGlass,
  'extra-life': extraLife,
  'midnight-halloween': midnightHalloween,
  'winter-lights': winterLights,
  'autumn-glow': autumnGlow,
  'new-year': newYear,
  letterpress,
  'comic-burst': comicBurst,
  'sunset-drive': sunsetDrive,
  'amber-terminal': amberTerminal,
  'tide-pool': tidePool,
  blossom,
  blueprint,
}
