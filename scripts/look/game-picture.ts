/** Paints something like a busy moment of a game, so that overlays can be judged over what they will stand on. */
export function paintGame({ bright, width, height }: { bright: boolean; width: number; height: number }): string {
  // Needs a document, so this has to run inside a page.
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const draw = canvas.getContext('2d')!
  // Any start but 0 works; from 0 every random number would be 0.
  let seed = 7
  // The same picture every time, so that two looks can be compared.
  const random = () => {
    seed = (seed * 16_807) % 2_147_483_647
    return seed / 2_147_483_647
  }
  const sky = draw.createLinearGradient(0, 0, 0, height)
  const tones = bright ? ['#cfeaff', '#ffffff', '#e8f1f7'] : ['#05060f', '#1b1030', '#0a1512']
  for (const [place, tone] of tones.entries()) sky.addColorStop(place / 2, tone)
  draw.fillStyle = sky
  draw.fillRect(0, 0, width, height)

  for (let ridge = 0; ridge < 5; ridge += 1) {
    // Later ridges stand lower and in front. Bright ones darken from 235 to 147, dark ones lighten
    // from 18 to 54.
    const shade = bright ? 235 - ridge * 22 : 18 + ridge * 9
    draw.fillStyle = bright ? `rgb(${shade - 20} ${shade} ${shade + 12})` : `rgb(${shade} ${shade + 6} ${shade + 18})`
    draw.beginPath()
    draw.moveTo(0, height)
    // Goes one step past the right edge, so the closing line down falls outside the picture.
    for (let x = 0; x <= width + 60; x += 60) draw.lineTo(x, height * (0.25 + ridge * 0.13) + random() * 190)
    draw.lineTo(width, height)
    draw.fill()
  }
  for (let thing = 0; thing < 420; thing += 1) {
    // bright changes tones but never how many random numbers are used, so both pictures have the
    // same shapes in the same places. Keep it so when adding something.
    draw.fillStyle = `hsl(${random() * 360} ${bright ? 55 : 75}% ${bright ? 62 : 38}% / ${0.25 + random() * 0.6})`
    draw.fillRect(random() * width, height * 0.12 + random() * height * 0.88, 6 + random() * 46, 4 + random() * 34)
  }
  for (let blast = 0; blast < 7; blast += 1) {
    const [x, y, size] = [random() * width, random() * height * 0.6, 90 + random() * 210]
    const glow = draw.createRadialGradient(x, y, 0, x, y, size)
    glow.addColorStop(0, '#fff')
    glow.addColorStop(0.3, bright ? '#fffbe8' : '#ffd257')
    glow.addColorStop(0.65, bright ? 'rgb(255 255 255 / 0.7)' : 'rgb(255 80 20 / 0.6)')
    glow.addColorStop(1, 'transparent')
    draw.fillStyle = glow
    // The square is larger than the glow, but its corners stay unpainted because the gradient ends
    // transparent.
    draw.fillRect(x - size, y - size, size * 2, size * 2)
  }
  draw.fillStyle = bright ? 'rgb(255 255 255 / 0.94)' : 'rgb(8 10 18 / 0.8)'
  draw.fillRect(width * 0.56, height * 0.06, width * 0.36, height * 0.3)
  draw.fillStyle = bright ? '#3b4252' : '#c9d4ee'
  draw.font = '26px sans-serif'
  for (let row = 0; row < 8; row += 1) {
    // The rows are 34 pixels apart at any height. In a picture 1080 high they run from 108 to 346,
    // within a panel from about 65 to 389.
    draw.fillText(`Quest ${row + 1}   Bring the lantern to the mill`, width * 0.58, height * 0.1 + row * 34)
  }
  return canvas.toDataURL('image/jpeg', 0.9)
}
