/*
 * Draws the donation card as one SVG from three numbers and keeps nothing between calls. The parts
 * come in one after another because each takes its own stretch of `entered`; when that number
 * falls again, the same steps run backwards and the card leaves. What moves while the card stands
 * depends on `seconds` and has to close after REPEATS. Later elements cover earlier ones, so the
 * order in the markup matters.
 */
import { at, beat, between, coral, deep, easeOut, gold, heart, heartLine, overshoot, svg, teal } from './drawing.ts'

/** The card fills this part of the picture; the donor's line and the thanks are written into it on stream. */
const card = { x: 59, y: 304, width: 1802, height: 494 }

/** When everything is in its place, and how long it takes to leave. */
export const ENTERS = 0.75
export const LEAVES = 0.6
/** Between the two, the card repeats itself. */
export const REPEATS = 2

const line = heartLine(60, 1742, 124, [330, 1472], 74)

function confetti(share: number): string {
  const pieces = Array.from({ length: 18 }, (_, index) => {
    const side = index % 2 ? 1 : -1
    const reach = 160 + ((index * 83) % 620)
    // The pieces fly to the left and right in turn, from the middle of the medal at 901, and rise
    // by up to 60 on the way before they sink back.
    const x = 901 + side * reach * easeOut(share)
    const y = 92 + ((index * 47) % 90) - 60 * Math.sin(share * Math.PI)
    const colour = [coral, gold, '#ffffff'][index % 3]!
    return at(x, y, `<path d="${heart}" fill="${colour}" stroke="${deep}" stroke-width="7"/>`, 0.3, side * share * 200)
  })
  // Before the throw and after it there is no markup at all. That leaves the card's text free of
  // `thrown`, so its later rounds can be the same text. At half the way the group is still at
  // 0.875 opacity.
  return share > 0 && share < 1 ? `<g opacity="${(1 - share ** 3).toFixed(3)}">${pieces.join('')}</g>` : ''
}

/**
 * The card at one moment: `entered` from 0 to 1 while it comes and goes, `seconds` for what moves on it, `thrown` for the
 * little hearts of its entrance.
 */
export function donationCard({
  entered,
  seconds,
  thrown,
}: {
  entered: number
  seconds: number
  thrown: number
}): string {
  const panel = easeOut(between(0, 0.62, entered))
  const medal = overshoot(between(0.2, 0.75, entered))
  // The white field for the thanks starts 96 higher, mostly behind the panel, and slides down out
  // of it. It is hidden while this is 0.
  const pill = easeOut(between(0.55, 1, entered))
  const drawn = easeOut(between(0.35, 1, entered))
  // The stripe goes from -200 to 2000, both outside the panel, so its jump back isn't seen. After
  // one second it is at 900. With the negative seconds of the entrance it waits further to the
  // left.
  const glint = ((seconds % REPEATS) / REPEATS) * 2200 - 200
  // Half of REPEATS for a beat, so that two fit into a round.
  const pulse = 1 + 0.1 * beat(seconds, REPEATS / 2)
  // The line counts as 1 long, so at 0.5 its first half is drawn; the gap of 2 keeps the rest
  // empty. The three strokes share this and grow together.
  const dash = `pathLength="1" stroke-dasharray="${drawn.toFixed(4)} 2" fill="none" stroke-linejoin="round" stroke-linecap="round"`
  return svg(
    1920,
    1080,
    `<defs>
      <linearGradient id="water" x2="0" y2="1"><stop stop-color="#2a92ae"/><stop offset="1" stop-color="${deep}"/></linearGradient>
      <linearGradient id="glint"><stop stop-color="#fff" stop-opacity="0"/><stop offset=".5" stop-color="#fff" stop-opacity=".22"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient>
      <clipPath id="panel"><rect x="34" y="132" width="1734" height="222" rx="56"/></clipPath>
      <clipPath id="card"><rect width="${card.width}" height="${card.height}"/></clipPath>
    </defs>
    <g transform="translate(${card.x} ${card.y})" clip-path="url(#card)">
      <g transform="translate(0 ${(-96 * (1 - pill)).toFixed(2)})" opacity="${pill > 0 ? 1 : 0}">
        <rect x="424" y="314" width="954" height="174" rx="52" fill="${deep}"/>
        <rect x="432" y="314" width="938" height="166" rx="46" fill="#fff"/>
      </g>
      <g transform="translate(901 243) scale(${panel.toFixed(4)} ${Math.min(1, panel * 1.4).toFixed(4)}) translate(-901 -243)">
        <rect x="16" y="114" width="1770" height="258" rx="74" fill="${deep}"/>
        <rect x="22" y="120" width="1758" height="246" rx="68" fill="#fff"/>
        <rect x="34" y="132" width="1734" height="222" rx="56" fill="url(#water)"/>
        <g clip-path="url(#panel)"><rect x="${glint.toFixed(1)}" y="100" width="260" height="300" fill="url(#glint)" transform="skewX(-18)"/></g>
      </g>
      <path d="${line}" ${dash} stroke="${deep}" stroke-width="26"/>
      <path d="${line}" ${dash} stroke="#fff" stroke-width="17"/>
      <path d="${line}" ${dash} stroke="${coral}" stroke-width="8"/>
      ${confetti(thrown)}
      ${at(901, 84, `<circle r="82" fill="${deep}"/><circle r="76" fill="#fff"/><circle r="66" fill="${teal}"/>${at(0, 5, `<path d="${heart}" fill="#fff"/>`, 0.98 * pulse)}<path d="M-40 6h22l9-20 12 38 11-26 6 8h20" fill="none" stroke="${coral}" stroke-width="7" stroke-linecap="round" stroke-linejoin="round"/>`, medal)}
    </g>`,
  )
}
