/*
 * Runs small apps made from source text and compares what they `tell` with what the test expects,
 * in the same order. The pages have plain colours, so a single pixel shows whether a picture is
 * right. `toBitmap` gives blue before green and red, which is why rgb(10 20 30) is looked for as
 * 30,20,10,255.
 */
import { expect, test } from 'vitest'
import { createFixture } from './testing/fixture-app.ts'

test.each([
  ['of the app', ''],
  ['with a storage of its own', 'persist:output'],
])('an offscreen window %s paints what changes, as pixels that can be read, cut and written', async (_, partition) => {
  // `painted` has to listen before the page loads or changes, or the frame it waits for could pass
  // unheard. It ignores frames whose first pixel has another colour.
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const window = new BrowserWindow({ show: false, width: 128, height: 96, webPreferences: { offscreen: true, partition: '${partition}' } })
      const painted = (colour) => new Promise((resolve) => {
        const look = (_event, _dirty, image) => {
          if (image.toBitmap().subarray(0, 4).join() !== colour) return
          window.webContents.off('paint', look)
          resolve(image)
        }
        window.webContents.on('paint', look)
      })
      const first = painted('30,20,10,255')
      await window.loadFile(folder + '/page.html')
      const image = await first
      tell([image.getSize(), image.toBitmap().length])
      const written = electron.nativeImage.createFromBuffer(image.crop({ x: 64, y: 0, width: 8, height: 4 }).toPNG())
      tell([written.getSize(), [...written.toBitmap().subarray(0, 4)]])
      const photo = 'data:image/jpeg;base64,' + image.toJPEG(90).toString('base64')
      tell(await window.webContents.executeJavaScript('colours("' + photo + '")'))
      const second = painted('0,0,255,255')
      window.webContents.executeJavaScript("document.documentElement.style.background = 'red'")
      await second
      tell('repainted')
      window.webContents.on('paint', (_event, _dirty, image) => image.getSize().width === 64 && tell(image.getSize()))
      window.setBounds({ width: 64, height: 48 })
    })`,
    page: `<script>
      async function colours(address) {
        const picture = await createImageBitmap(await (await fetch(address)).blob())
        const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')
        context.drawImage(picture, 0, 0)
        const at = (x) => [...context.getImageData(x, 50, 1, 1).data].map((value) => Math.round(value / 10))
        return [picture.width, picture.height, at(30), at(100)]
      }
    </script><style>html { height: 100%; background: linear-gradient(90deg, rgb(10 20 30) 50%, rgb(40 50 60) 50%) }</style>`,
  })
  const { told } = app.runAlone()
  // Four bytes belong to each pixel, with no padding between rows.
  expect(await told()).toEqual([{ width: 128, height: 96 }, 128 * 96 * 4])
  // The cut begins at x 64, where the right half's rgb(40 50 60) begins, so a wrong offset would
  // show in the colour, even after the way through a PNG and back.
  expect(await told()).toEqual([{ width: 8, height: 4 }, [60, 50, 40, 255]])
  // JPEG loses a little, so the page divides by ten and rounds: 5 to 14 count as 1, and 255 gives
  // 26. The places 30 and 100 lie on either side of the middle.
  expect(await told()).toEqual([128, 96, [1, 2, 3, 26], [4, 5, 6, 26]])
  expect(await told()).toBe('repainted')
  expect(await told()).toEqual({ width: 64, height: 48 })
})

test('a window that opens covers nothing that another one paints', async () => {
  // The set is emptied after the first right frame, so it holds just what the centre showed from
  // the opening of the other two windows on.
  const app = await createFixture({
    main: `app.whenReady().then(async () => {
      const open = async (offscreen, size) => {
        const window = new BrowserWindow({ show: false, ...size, webPreferences: { offscreen, partition: 'persist:output' } })
        await window.loadFile(folder + '/page.html')
        return window
      }
      const { webContents } = await open(true, { width: 640, height: 480 })
      const seen = new Set()
      const drawn = new Promise((resolve) => webContents.on('paint', (_event, _dirty, image) => {
        const colour = image.crop({ x: 320, y: 240, width: 1, height: 1 }).toBitmap().join()
        if (colour === '30,20,10,255') resolve()
        seen.add(colour)
      }))
      webContents.invalidate()
      await drawn
      seen.clear()
      await open(true, { width: 64, height: 64 })
      await open(false, { width: 400, height: 300 })
      webContents.invalidate()
      await new Promise((later) => setTimeout(later, 300))
      tell([...seen])
    })`,
    page: '<style>html { height: 100%; background: rgb(10 20 30) }</style>',
  })
  // One entry means that a frame did arrive and that none had another colour in the centre.
  expect(await app.runAlone().told()).toEqual(['30,20,10,255'])
})
