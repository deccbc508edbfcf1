/*
 * Turns a text piece's settings into CSS declarations: the face colours the letters, the back
 * carries outline and glow. The style chooses a paint, which yields both the face and the glow's
 * colour. An unknown style or font falls back to the first in its list.
 */
import { type SceneKitText, type SceneTextPaint, sceneTextFonts, sceneTextStyles } from './scene-text.ts'

type Declarations = Record<string, string>

export interface TextPaint {
  /** In units, of which a canvas is 1920 wide. */
  size: number
  font: Declarations
  /** What colours the letters, and what shows around them. */
  face: Declarations
  back: Declarations
}

/**
 * The letters have to be transparent, or their own colour would cover the image that is clipped to
 * them.
 */
const clipped = (image: string): Declarations => ({
  'background-image': image,
  // Older streaming software only knows the name with the prefix.
  '-webkit-background-clip': 'text',
  'background-clip': 'text',
  color: 'transparent',
})
const downward = (...stops: string[]) => clipped(`linear-gradient(${stops.join(', ')})`)

const paints: Readonly<Record<SceneTextPaint, (fill: string, accent: string) => { face: Declarations; glow: string }>> =
  {
    solid: (fill) => ({ face: { color: fill }, glow: fill }),
    stripes: (fill, accent) => ({
      face: clipped(`repeating-linear-gradient(-45deg, ${accent} 0 0.11em, ${fill} 0.11em 0.22em)`),
      glow: fill,
    }),
    ice: (fill) => ({ face: downward('#ffffff', `${fill} 45%`, '#8fcaf0'), glow: '#9fe0ff' }),
    gold: (fill) => ({ face: downward('#fff4c8', `${fill} 42%`, '#c48419'), glow: '#ffcf5a' }),
  }

/** How the letters of a text piece are painted. */
export function sceneTextPaint({ style, font, fill, accent, outline, glow, size }: SceneKitText): TextPaint {
  const { paint } = sceneTextStyles.find(({ id }) => id === style) ?? sceneTextStyles[0]
  const { css, weight } = sceneTextFonts.find(({ id }) => id === font) ?? sceneTextFonts[0]
  const painted = paints[style === 'custom' ? 'solid' : paint](fill, accent)
  // Settings are hundredths of the letter size, so outline and glow grow with it: an outline of 45
  // becomes 0.090em.
  const em = (value: number) => `${(value / 100).toFixed(3)}em`
  // A glow of 40 gives blurs of 0.180em and 0.360em. The appended 88 is an alpha of about half,
  // which needs a six-digit hex colour before it.
  const shadow = `0 0 ${em(glow * 0.45)} ${painted.glow}, 0 0 ${em(glow * 0.9)} ${painted.glow}88`
  return {
    size,
    font: { 'font-family': css, 'font-weight': String(weight) },
    face: painted.face,
    back: {
      color: accent,
      '-webkit-text-stroke': `${em(outline * 0.2)} ${accent}`,
      ...(glow > 0 && { 'text-shadow': shadow }),
    },
  }
}
