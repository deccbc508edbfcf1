import { at, coral, deep, gold, heart, heartLine, svg } from './drawing.ts'

export const bannerSize = { width: 1920, height: 264 }

/** A band along the top of the picture. Its square stays empty: the code of a fundraiser is a widget. */
export function banner(ground: string, opacity: number, line: string): string {
  const run = heartLine(-20, 1560, 72, [300, 760, 1220], 44)
  return svg(
    bannerSize.width,
    bannerSize.height,
    `<rect width="1920" height="132" fill="${ground}" opacity="${opacity}"/><rect y="132" width="1920" height="6" fill="${gold}"/>
    <path d="${run}" fill="none" stroke="${deep}" stroke-opacity=".55" stroke-width="15" stroke-linejoin="round"/><path d="${run}" fill="none" stroke="${line}" stroke-width="8" stroke-linejoin="round"/>
    <rect x="1640" y="14" width="236" height="236" rx="26" fill="${deep}"/><rect x="1648" y="22" width="220" height="220" rx="20" fill="#fff"/>
    ${at(1568, 70, `<path d="${heart}" fill="${coral}" stroke="#fff" stroke-width="9"/>`, 0.86)}`,
  )
}
