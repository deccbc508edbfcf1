/** The browser's own way to take a color from anywhere on the screen. Not every system has it. */
interface ScreenPicker {
  open(): Promise<{ sRGBHex: string }>
}

/** Lets the creator pick a color from the screen. Nothing on a system that can't; throws when they pick none. */
export async function pickScreenColour(): Promise<string | undefined> {
  const { EyeDropper } = window as unknown as { EyeDropper?: new () => ScreenPicker }
  if (!EyeDropper) return undefined
  const { sRGBHex } = await new EyeDropper().open()
  if (!/^#[0-9a-f]{6}$/i.test(sRGBHex)) throw new Error('That is no color.')
  return sRGBHex.toLowerCase()
}
