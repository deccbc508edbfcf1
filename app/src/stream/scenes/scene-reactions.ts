/*
 * Decides how a decoration piece may react to events on a stream, and turns saved choices back
 * into valid ones. Kinds fall into groups that hold the reactions on offer and the rules a new
 * piece starts with; a kind without an entry of its own counts as a prop. The same lookups that
 * supply the options also drive the normalizing, so a saved rule survives only if its kind offers
 * both the moment and the reaction.
 */
import { boundedNumber, isRecord, record } from '../../base/core/normalize.ts'
import type { SceneKitKind } from './scene-pieces.ts'

/** What happens on a stream that a piece can react to. */
export const sceneKitMoments = [
  { id: 'follow', label: 'New follower' },
  { id: 'subscription', label: 'Subscription' },
  { id: 'gift', label: 'Gifted subscriptions' },
  { id: 'bits', label: 'Bits, gifts and paid messages' },
  { id: 'raid', label: 'Raid' },
  { id: 'reward', label: 'Channel points' },
  { id: 'winner', label: 'Giveaway winner' },
] as const
export type SceneKitMoment = (typeof sceneKitMoments)[number]['id']

export const sceneKitReactionLabels = {
  none: 'No reaction',
  'flow-wave': 'Wave of light',
  flash: 'Flash',
  'color-burst': 'Burst of color',
  'rainbow-chase': 'Rainbow chase',
  sparkle: 'Sparkle',
  'snow-puff': 'Puff of snow',
  'letter-bounce': 'Bouncing letters',
  'lights-flash': 'Flashing lights',
  'lights-chase': 'Running lights',
  'sparkle-burst': 'Golden sparkle',
  'icicle-shimmer': 'Shimmering icicles',
  sway: 'Sway',
  bounce: 'Bounce',
  'glow-pulse': 'Glow',
} as const
export type SceneKitReaction = keyof typeof sceneKitReactionLabels

/**
 * Either the bare reaction or one with its own cooldown; code that needs just the reaction can
 * read both forms through sceneKitReaction.
 */
export type SceneKitRule = SceneKitReaction | { reaction: SceneKitReaction; cooldown: number }
export type SceneKitRules = Partial<Record<SceneKitMoment, SceneKitRule>>

interface Reacting {
  reactions: readonly SceneKitReaction[]
  /** How a new piece reacts. */
  rules: SceneKitRules
}

const lights: Reacting = {
  reactions: ['none', 'flow-wave', 'flash', 'color-burst', 'rainbow-chase', 'sparkle', 'glow-pulse'],
  rules: {
    follow: 'flow-wave',
    subscription: 'flash',
    gift: 'rainbow-chase',
    bits: 'sparkle',
    raid: 'color-burst',
    reward: 'flow-wave',
    winner: 'rainbow-chase',
  },
}

const words: Reacting = {
  reactions: [
    'none',
    'snow-puff',
    'letter-bounce',
    'lights-flash',
    'lights-chase',
    'sparkle-burst',
    'icicle-shimmer',
    'glow-pulse',
  ],
  rules: { follow: 'snow-puff', subscription: 'letter-bounce', gift: 'sparkle-burst', winner: 'sparkle-burst' },
}

/** Frames fill the picture, so they only react to what is rare. */
const frame: Reacting = {
  reactions: ['none', 'glow-pulse'],
  rules: { subscription: 'glow-pulse', winner: 'glow-pulse' },
}

const prop: Reacting = {
  reactions: ['none', 'sway', 'bounce', 'glow-pulse'],
  rules: { follow: 'sway', subscription: 'bounce', gift: 'bounce', raid: 'sway', winner: 'glow-pulse' },
}

/**
 * Both frames must share the one object, because sceneKitMomentsFor recognises them by identity.
 * Kinds left out, such as penguin or cocoa, react as props.
 */
const special: Partial<Record<SceneKitKind, Reacting>> = { lights, text: words, border: frame, 'camera-frame': frame }

function reactingOf(kind: SceneKitKind): Reacting {
  return special[kind] ?? prop
}

export function sceneKitReactionsFor(kind: SceneKitKind): readonly SceneKitReaction[] {
  return reactingOf(kind).reactions
}

export function sceneKitMomentsFor(kind: SceneKitKind): SceneKitMoment[] {
  const all = sceneKitMoments.map(({ id }) => id)
  // For a border this leaves subscription, gift, bits, raid and winner.
  return reactingOf(kind) === frame ? all.filter((id) => id !== 'follow' && id !== 'reward') : all
}

export function defaultRules(kind: SceneKitKind): SceneKitRules {
  // A copy, so that changing one piece's rules leaves the shared defaults alone.
  return { ...reactingOf(kind).rules }
}

export function sceneKitReaction(rule: SceneKitRule | undefined): SceneKitReaction {
  return typeof rule === 'object' ? rule.reaction : (rule ?? 'none')
}

const LONGEST_REST = 120
const USUAL_REST = 3

/**
 * Dropped moments stay absent instead of getting the default back. For a border, follow:
 * 'glow-pulse' goes because the moment isn't offered, raid: 'sway' because the reaction isn't,
 * while winner: 'glow-pulse' stays.
 */
export function normalizeRules(value: unknown, kind: SceneKitKind): SceneKitRules {
  const saved = record(value)
  const allowed: readonly unknown[] = sceneKitReactionsFor(kind)
  const rules: SceneKitRules = {}
  for (const moment of sceneKitMomentsFor(kind)) {
    const rule = saved[moment]
    const reaction = isRecord(rule) ? rule.reaction : rule
    // Also skips moments without a saved rule, as undefined is not in the list; an explicit 'none'
    // is, and is kept.
    if (!allowed.includes(reaction)) continue
    const known = reaction as SceneKitReaction
    rules[moment] =
      isRecord(rule) && 'cooldown' in rule
        ? { reaction: known, cooldown: Math.round(boundedNumber(rule.cooldown, 0, LONGEST_REST, USUAL_REST)) }
        : known
  }
  return rules
}
