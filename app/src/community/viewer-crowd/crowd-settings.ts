import { type CrowdMovement, MOST_ON_STAGE } from '@qiv/events/crowd/tavrin-looks'

export const crowdAudiences = ['everyone', 'subscribers', 'moderators'] as const
export type CrowdAudience = (typeof crowdAudiences)[number]
export const crowdMovements = ['roam', 'stationary'] as const satisfies CrowdMovement[]

/** How a creator's crowd behaves. */
export interface CrowdSettings {
  /** The most members on stage at once. */
  maximum: number
  sizePercent: number
  /** Between two reactions of one member. */
  cooldownSeconds: number
  audience: CrowdAudience
  names: boolean
  /** After how many minutes without a word a member leaves; 0 for never. */
  inactivityMinutes: number
  /** Whoever chats joins; otherwise only who asks for it. */
  autoJoin: boolean
  growthEnabled: boolean
  /** Minutes on stage at which a member grows. */
  growthMinutes: number[]
  movement: CrowdMovement
}

const usual: CrowdSettings = {
  maximum: 12,
  sizePercent: 100,
  cooldownSeconds: 10,
  audience: 'everyone',
  names: true,
  inactivityMinutes: 0,
  autoJoin: true,
  growthEnabled: true,
  growthMinutes: [15, 30, 60, 90],
  movement: 'roam',
}

const GROWTH_STEPS = 4
const LONGEST_GROWTH = 1440

const whole = (value: unknown, least: number, most: number): boolean =>
  Number.isInteger(value) && (value as number) >= least && (value as number) <= most

const isGrowth = (minutes: unknown): boolean =>
  Array.isArray(minutes) &&
  minutes.length === GROWTH_STEPS &&
  minutes.every((minute, step) => whole(minute, step === 0 ? 1 : minutes[step - 1] + 1, LONGEST_GROWTH))

type Checks = { [Field in keyof CrowdSettings]: [allowed: (value: unknown) => boolean, sentence: string] }

/** In the order in which a creator hears of them. */
const checks: Checks = {
  sizePercent: [(value) => whole(value, 75, 150), 'Choose a robot size from 75 to 150 percent.'],
  maximum: [(value) => whole(value, 1, MOST_ON_STAGE), 'Choose 1 to 50 tavrins.'],
  cooldownSeconds: [(value) => whole(value, 5, 120), 'Choose a reaction cooldown from 5 to 120 seconds.'],
  audience: [(value) => crowdAudiences.includes(value as CrowdAudience), 'Choose who can join.'],
  names: [(value) => typeof value === 'boolean', 'Choose whether viewer names are shown.'],
  movement: [(value) => crowdMovements.includes(value as CrowdMovement), 'Choose roaming tavrins or stationary rows.'],
  inactivityMinutes: [
    (value) => value === 0 || whole(value, 5, 120),
    'Choose Off or 5 to 120 minutes without chat activity.',
  ],
  autoJoin: [(value) => typeof value === 'boolean', 'Choose whether chatters join automatically.'],
  growthEnabled: [(value) => typeof value === 'boolean', 'Choose whether tavrins grow.'],
  growthMinutes: [isGrowth, 'Growth times must increase, using whole minutes from 1 to 1440.'],
}

/** Fills in what is missing, and throws a sentence for the creator where a value isn't allowed. */
export function tavrinSettings(chosen: { [Field in keyof CrowdSettings]?: unknown } = {}): CrowdSettings {
  const fields = Object.keys(usual) as (keyof CrowdSettings)[]
  const isMissing = (field: keyof CrowdSettings) =>
    chosen[field] === undefined || (chosen[field] === null && field !== 'names')
  const settings = Object.fromEntries(
    fields.map((field) => [field, isMissing(field) ? usual[field] : chosen[field]]),
  ) as unknown as CrowdSettings
  for (const [field, [allowed, sentence]] of Object.entries(checks)) {
    if (!allowed(settings[field as keyof CrowdSettings])) throw new Error(sentence)
  }
  return { ...settings, growthMinutes: [...settings.growthMinutes] }
}
