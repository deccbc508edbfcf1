/** Paints the game that a stream shows on pictures which creators see: hills at sunset, with room for widgets. */
export function paintEvening({ width, height }: { width: number; height: number }): string {
  // Needs a document, so this has to run inside a page.
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const draw = canvas.getContext('2d')!
  // Must not be 0, since multiplying would then give 0 forever.
  let seed = 11
  // The same picture every time.
  const random = () => {
    // The product stays below 2^53 and therefore exact. The first step turns 11 into 184_877, a
    // result of about 0.00009.
    seed = (seed * 16_807) % 2_147_483_647
    return seed / 2_147_483_647
  }
  const sky = draw.createLinearGradient(0, 0, 0, height * 0.8)
  const skyTones = ['#1b1742', '#3f2a6b', '#86457a', '#f39a72', '#ffd29a']
  // Five tones fill the offsets 0 to 1; a sixth would reach 1.25, which addColorStop refuses with
  // an error.
  for (const [place, tone] of skyTones.entries()) sky.addColorStop(place / 4, tone)
  draw.fillStyle = sky
  draw.fillRect(0, 0, width, height)
  for (let star = 0; star < 160; star += 1) {
    draw.fillStyle = `rgb(255 255 255 / ${random() * 0.7})`
    // The product of two random numbers is mostly small, which crowds the stars towards the top.
    draw.fillRect(random() * width, random() * random() * height * 0.5, 2, 2)
  }

  const [sunX, sunY] = [width * 0.62, height * 0.5]
  const glow = draw.createRadialGradient(sunX, sunY, 0, sunX, sunY, height * 0.42)
  glow.addColorStop(0, 'rgb(255 236 190 / 0.95)')
  glow.addColorStop(0.2, 'rgb(255 200 140 / 0.6)')
  glow.addColorStop(1, 'rgb(255 140 110 / 0)')
  draw.fillStyle = glow
  draw.fillRect(0, 0, width, height)
  draw.fillStyle = '#fff3d6'
  draw.beginPath()
  // An angle of 7 is more than a full turn, so the circle closes.
  draw.arc(sunX, sunY, height * 0.075, 0, 7)
  draw.fill()

  function plantTree(x: number, foot: number, size: number): void {
    draw.beginPath()
    // Four overlapping triangles, each higher and narrower, filled as one path.
    for (let part = 0; part < 4; part += 1) {
      const y = foot - (size * part) / 3
      const half = size * (0.34 - part * 0.07)
      draw.moveTo(x - half, y)
      draw.lineTo(x, y - size * 0.62)
      draw.lineTo(x + half, y)
    }
    draw.fill()
  }

  const hills = ['#a5618c', '#7d4a80', '#583a72', '#3a2a5c', '#241c45', '#130f2b']
  for (const [hill, tone] of hills.entries()) {
    const steepness = hill < 2 ? 1.25 : 0.7
    const waves = Array.from({ length: 7 }, (_, wave) => ({
      phase: random() * 7,
      turns: (wave + 1) * (1.3 + random()),
      size: (height * 0.075 * steepness) / (wave + 1),
    }))
    // Kept as a function because the outline and the feet of the trees both need it. Each hill
    // starts lower and covers the ones before.
    const top = (x: number) =>
      waves.reduce(
        (y, { phase, turns, size }) => y - Math.sin(phase + (x / height) * turns) * size,
        height * (0.55 + hill * 0.075),
      )
    draw.fillStyle = tone
    draw.beginPath()
    draw.moveTo(0, height)
    for (let x = 0; x <= width + 4; x += 4) draw.lineTo(x, top(x))
    draw.lineTo(width, height)
    draw.fill()
    // Hills 3, 4 and 5 get nearness 1, 2 and 3, with larger trees further apart; the first three
    // stay bare.
    const nearness = hill - 2
    if (nearness < 1) continue
    for (let x = -20; x < width + 20; x += 10 + random() * 46 * nearness) {
      plantTree(x, top(x) + 4, height * (0.02 + 0.022 * nearness) * (0.6 + random() * 0.8))
    }
  }
  return canvas.toDataURL('image/png')
}
