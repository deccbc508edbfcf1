/**
 * Decides whether a prompt asks for a camera border and nothing else. The prompt is cut into
 * clauses, those that only say what stays as it is are dropped by `KEPT`, and exactly one has to
 * be left that fits `REQUEST` from start to end. Any wording the patterns don't know therefore
 * gives undefined, never a request understood by half.
 */
const KEPT = [
  /^leave (?:everything else|the rest) (?:alone|unchanged)$/i,
  /^(?:do not|don't) change (?:anything else|any other item(?: or the theme)?)$/i,
  /^keep (?:everything else unchanged|all other settings|all positions(?: and the theme)?|the current theme(?: and all positions)?|every (?:item|widget) in its current position|the neon theme)$/i,
]

const CAMERA = '(?:the |my )?(?:camera|webcam)'
const FRAME = '(?:border|frame|outline)'
const STYLE = '(?:thin|thick|subtle|small|wide|neon|glowing|glow|solid|pulsing|pulse)'
/**
 * Takes up to three style words, as in "a thin neon border"; a fourth or an unknown one makes the
 * whole request fail.
 */
const BORDER = `(?:an? )?(?:${STYLE}\\s+){0,3}${FRAME}`
const OWN = 'my (?:stream )?(?:accent(?: colou?r)?|colou?r)'
const COLOUR = `(?:${OWN}|#[0-9a-f]{6}|red|blue|green|white|black|yellow|purple|orange|pink)`
const WIDTH = '(?:,?\\s+\\d+(?:\\.\\d+)?\\s*(?:pixels?|px)\\s+wide)?'
const TINT = `(?:,?\\s+(?:using|in|with|that matches|matching|to match)\\s+${COLOUR})?`
const ACTION = [
  `give ${CAMERA} ${BORDER}`,
  `(?:add|put) ${BORDER} (?:to|on|around) ${CAMERA}`,
  `make ${CAMERA}(?:'s)? ${FRAME} (?:glow|neon|solid|pulse)`,
].join('|')

/**
 * The width has to come before the colour: "4 px wide, in purple" fits, "in purple, 4 px wide"
 * doesn't.
 */
const REQUEST = new RegExp(`^(?:please )?(?:${ACTION})${WIDTH}${TINT}$`, 'i')
const OWN_COLOUR = new RegExp(`\\b${OWN}\\b`, 'i')

/** Recognises a typed request for nothing but a border around the camera. Nothing for any other request. */
export function cameraBorderIntent(prompt: string): { useAccent: boolean } | undefined {
  // A full stop between two digits belongs to a number.
  const clauses = prompt
    .split(/[!?]+|(?<!\d)\.|\.(?!\d)/)
    .map((clause) => clause.trim())
    .filter((clause) => clause && !KEPT.some((phrase) => phrase.test(clause)))
  const [request] = clauses
  if (clauses.length !== 1 || !request || !REQUEST.test(request)) return undefined
  return { useAccent: OWN_COLOUR.test(request) }
}
