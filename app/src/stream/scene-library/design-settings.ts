import { designColours } from '../stream-design/apply-stream-design.ts'
import { type DesignCollectionId, designCollection } from '../stream-design/design-collections.ts'
import {
  extraLifeDesignDefaults,
  normalizeStreamDesign,
  type StreamDesignSettings,
  streamDesignForCollection,
} from '../stream-design/stream-design.ts'

type Design = StreamDesignSettings
type Plain = 'primary' | 'secondary' | 'glow' | 'thickness' | 'motion' | 'celebrations' | 'motionStyle' | 'motionSpeed'

/** What only charity streams have. */
const extraLifeSwitches = [
  'extraLifeArtwork',
  'extraLifeReactions',
  'extraLifeCelebrationMotion',
  'extraLifeThemedAlerts',
] as const
type ExtraLifeSwitches = Record<(typeof extraLifeSwitches)[number], boolean>

/** A design as its fields show it. */
export interface DesignSettings extends Pick<Design, Plain | 'parts'>, ExtraLifeSwitches {
  collection: DesignCollectionId
  /** The place of a colourway in its collection; "custom" for colours of the creator's own. */
  palette: string
  /** Empty for the collection's own. */
  font: NonNullable<Design['font']> | ''
  customText: boolean
  textColor: string
  customBackground: boolean
  backgroundColor: string
  extraLifeStyle: NonNullable<Design['extraLifeStyle']>
}

/** Which colourway a design has; -1 for colours of the creator's own. */
export function paletteOf({ collection, primary, secondary }: Design): number {
  const own = `${primary} ${secondary}`.toLowerCase()
  return designCollection(collection)!.palettes.findIndex(
    (palette) => `${palette.primary} ${palette.secondary}`.toLowerCase() === own,
  )
}

export function settingsOf(design: Design): DesignSettings {
  const { font = '', textColor, backgroundColor, extraLifeStyle = 'hospital', ...own } = design
  const palette = paletteOf(design)
  const shown = designColours(design)
  const switches = extraLifeSwitches.map((name) => [name, design[name] === true])
  return {
    ...own,
    ...(Object.fromEntries(switches) as ExtraLifeSwitches),
    palette: palette < 0 ? 'custom' : String(palette),
    font,
    customText: textColor !== undefined,
    textColor: shown.textColor,
    customBackground: backgroundColor !== undefined,
    backgroundColor: shown.panelColor,
    extraLifeStyle,
  }
}

/** The two characters of charity streams. */
const extraLifeStyles = {
  'game-day': { primary: '#1ba1ce', secondary: '#ffcc00', font: 'trebuchet', glow: 25, thickness: 4, motion: true },
  hospital: { primary: '#2589a2', secondary: '#d9af43', font: 'arial', glow: 12, thickness: 3, motion: false },
} as const

/** The design once this one of its fields was edited. */
export function editedDesign(design: Design, name: keyof DesignSettings, settings: DesignSettings): Design {
  const { collection, palette, font, customText, textColor, customBackground, backgroundColor, ...plain } = settings
  if (name === 'collection') return streamDesignForCollection(collection, design.parts) ?? design
  if (name === 'palette') {
    const { primary, secondary } = designCollection(collection)!.palettes[Number(palette)] ?? design
    return normalizeStreamDesign({ ...design, primary, secondary })!
  }
  if (name === 'extraLifeStyle') {
    const { textColor: _text, backgroundColor: _background, ...own } = design
    const { extraLifeStyle } = settings
    return normalizeStreamDesign({ ...own, ...extraLifeStyles[extraLifeStyle], extraLifeStyle })!
  }
  const { extraLifeStyle: _, ...edits } = plain
  return normalizeStreamDesign({
    ...{ ...design, ...edits, font },
    textColor: customText ? textColor : undefined,
    backgroundColor: customBackground ? backgroundColor : undefined,
  })!
}

/** An Extra Life design with all that reacts, in the colors, letters and edges that it has. */
export function reactiveDesign(design: Design): Design {
  const { primary, secondary, font, glow, thickness, extraLifeStyle = 'hospital' } = design
  const kept = { primary, secondary, font, glow, thickness, extraLifeStyle }
  return normalizeStreamDesign({ ...design, ...extraLifeDesignDefaults, ...kept, parts: 'all' })!
}

const sceneFields = [
  'seasonalScene',
  'seasonalLevel',
  'seasonalControls',
  'seasonalTwinkle',
  'seasonalShowIn',
  'seasonalEffectShowIn',
] as const

/** What the scene's own settings have changed meanwhile stays. */
export function withSceneOf(current: Design | undefined, design: Design): Design {
  if (current?.collection !== design.collection) return design
  const scene = Object.fromEntries(sceneFields.map((name) => [name, current[name]]))
  return normalizeStreamDesign({ ...design, ...scene })!
}
