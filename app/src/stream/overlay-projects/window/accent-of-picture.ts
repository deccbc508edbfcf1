import { suggestedAccent } from '../suggested-accent.ts'

const SIDE = 40

/** Runs in the main window's page, which reads every kind of picture that a creator may choose. */
export async function accentOfPicture(address: string): Promise<string> {
  const picture = new Image()
  picture.src = address
  await picture.decode()
  const pencil = new OffscreenCanvas(SIDE, SIDE).getContext('2d')
  if (!pencil) throw new Error('This page can draw no pictures.')
  pencil.imageSmoothingQuality = 'high'
  pencil.drawImage(picture, 0, 0, SIDE, SIDE)
  return suggestedAccent(pencil.getImageData(0, 0, SIDE, SIDE).data)
}
