/** Every design that a viewer can choose, in the families under which chat lists them. */
export const tavrinFamilies = {
  robots: ['orbit', 'sprout', 'ember', 'nova', 'atlas', 'pearl', 'volt', 'pixel', 'wisto', 'dash', 'joypad'],
  animals: ['fox', 'cat', 'bunny', 'bear', 'panda', 'frog', 'crow', 'snake', 'owl', 'macaw', 'dog', 'tobbin'],
  jobs: ['firefighter', 'chef', 'builder', 'astronaut', 'pirate', 'wizard', 'knight', 'gardener'],
} as const

export type TavrinFamily = keyof typeof tavrinFamilies
export type TavrinCharacter = (typeof tavrinFamilies)[TavrinFamily][number]

export const tavrinCharacters: readonly TavrinCharacter[] = Object.values(tavrinFamilies).flat()

export const tavrinColors = [
  'red',
  'orange',
  'yellow',
  'lime',
  'green',
  'teal',
  'blue',
  'purple',
  'pink',
  'brown',
  'white',
  'black',
] as const
export type TavrinColor = (typeof tavrinColors)[number]

export const tavrinAccessories = ['none', 'cap', 'headphones', 'crown', 'glasses'] as const
export type TavrinAccessory = (typeof tavrinAccessories)[number]

export const tavrinFinishes = ['polished', 'matte', 'metal'] as const
export type TavrinFinish = (typeof tavrinFinishes)[number]

/** How a viewer's character looks. What is left out is the design's own. */
export interface TavrinLook {
  character: TavrinCharacter
  color?: TavrinColor
  accessory?: TavrinAccessory
  finish?: TavrinFinish
  /** False for one that stays where it is, whatever the others do. */
  roaming?: boolean
}

export type CrowdReaction = 'idle' | 'hi' | 'wave' | 'bow' | 'dance' | 'celebrate' | 'sit' | 'sleep'

export const MOST_GROWN = 4

export interface CrowdMember extends TavrinLook {
  /** Its number on stage. Who leaves and comes back gets a new one. */
  slot: number
  name: string
  /** 0 to `MOST_GROWN`. */
  growthStage: number
  reaction: CrowdReaction
  /** When that began: the same reaction at another moment is a new one. */
  reactionAt: number
}

export type CrowdMovement = 'roam' | 'stationary'

/** The crowd as a stage draws it. */
export interface CrowdView {
  /** The answer to a viewer who asked in chat how this works. */
  helpCard?: { text: string; expiresAt: number }
  names: boolean
  sizePercent?: number
  movement: CrowdMovement
  players: CrowdMember[]
}

export const MOST_ON_STAGE = 50
