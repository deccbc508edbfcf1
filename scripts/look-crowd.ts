/*
 * Draws the crowd's characters as SVG frames and photographs them on a plain browser page, without
 * a stage or server. Every chosen design gets one picture with its poses, growth stages,
 * accessories, finishes and colours. After that come pictures with all chosen designs together.
 * One page is used for everything, so the pictures are taken one after another.
 */
import { mkdir, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { createArcadeCrowdArt } from '../packages/events/src/crowd/arcade-crowd-art.ts'
import { poses } from '../packages/events/src/crowd/rig.ts'
import {
  type TavrinCharacter,
  tavrinAccessories,
  tavrinCharacters,
  tavrinColors,
  tavrinFinishes,
} from '../packages/events/src/crowd/tavrin-looks.ts'
import { root } from './bundles.ts'
import { chosen } from './look/chosen.ts'
import { openBrowser } from './open-browser.ts'

/**
 * Takes pictures of the crowd's characters, side by side: `npm run script look-crowd.ts [design …]`. They land in
 * .run/look-crowd: each design whole, and all of them small, in colour and as mere outlines.
 */

const folder = join(root, '.run', 'look-crowd')
// Clears pictures of earlier runs, so designs not chosen this time leave none behind; force lets
// it pass when the folder does not exist yet.
await rm(folder, { recursive: true, force: true })
await mkdir(folder, { recursive: true })
const art = createArcadeCrowdArt()
const browser = await openBrowser()
const page = await browser.newPage({ viewport: { width: 1600, height: 400 }, deviceScaleFactor: 1 })
const wanted = chosen(tavrinCharacters)
/**
 * The common starting look; callers spread it and override single fields, so each picture differs
 * from the others in one respect.
 */
const usual = (character: TavrinCharacter) => ({ character, growthStage: 3, pose: 'idle' }) as const

/**
 * Replaces the whole page with one flex container per row and photographs its full height. At size
 * 120 a cell is 168 pixels wide with margins of minus 12, so figures stand 144 apart and eleven
 * fit into 1600 before a row wraps. The extra style stands last to win over the rules before it.
 */
async function take(name: string, rows: readonly (readonly string[])[], size: number, style = ''): Promise<void> {
  const row = (pictures: readonly string[]) => `<div>${pictures.map((svg) => `<i>${svg}</i>`).join('')}</div>`
  await page.setContent(`<style>
    body { margin: 0; background: linear-gradient(90deg, #dfeaf3 50%, #11131d 50%); }
    body > div { display: flex; flex-wrap: wrap; }
    i { width: ${size * 1.4}px; height: ${size * 1.28}px; margin: 2px ${size * -0.1}px; }
    svg { display: block; width: 100%; height: 100%; overflow: visible; }
    ${style}</style>${rows.map(row).join('')}`)
  await page.screenshot({ path: join(folder, `${name}.png`), fullPage: true })
}

// The fixed frame indexes need poses with enough frames: sleep must have at least three, idle two.
// The accessory list is taken from its second entry on.
for (const character of wanted) {
  const look = usual(character)
  await take(
    character,
    [
      [
        ...art.frames({ ...look, pose: 'walk' }),
        ...[0, 1, 2, 3, 4].map((growthStage) => art.frames({ ...look, growthStage })[0]!),
      ],
      [...art.frames({ ...look, pose: 'wave' }), ...art.frames({ ...look, pose: 'dance' }), art.frames(look)[1]!],
      [
        ...art.frames({ ...look, pose: 'cheer' }),
        ...art.frames({ ...look, pose: 'bow' }),
        art.frames({ ...look, pose: 'sit' })[0]!,
      ],
      [
        art.frames({ ...look, pose: 'sleep' })[2]!,
        ...tavrinAccessories.slice(1).map((accessory) => art.frames({ ...look, accessory })[0]!),
        ...tavrinFinishes.map((finish) => art.frames({ ...look, finish })[0]!),
        art.frames({ ...look, color: 'blue' })[0]!,
      ],
      tavrinColors.map((color) => art.frames({ ...look, color })[0]!),
    ],
    120,
  )
}
const all = wanted.map((character) => art.frames(usual(character))[0]!)
await take('all', [all], 110)
// The same designs in their own colours and then all in blue, so that shape alone has to tell them
// apart in the second row.
await take('small', [all, wanted.map((character) => art.frames({ ...usual(character), color: 'blue' })[0]!)], 60)
// Brightness zero turns every painted part black, and the white ground replaces the two-coloured
// one, on whose dark half the outlines would be lost.
await take('outlines', [all], 40, 'body { background: #fff; } svg { filter: brightness(0); }')
await browser.close()
console.log(`The pictures are in ${folder}; ${Object.keys(poses).length} poses each.`)
