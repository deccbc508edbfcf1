import { type TikTokWindowAction, tiktokWindowActions } from './bridge.ts'

export interface NavigationParts {
  /** TikTok is being read. */
  reading(): boolean
  start(): Promise<unknown>
  /** Answers whether the window did it. */
  navigate(action: TikTokWindowAction): boolean
  /** A sign-in is saved for this creator. */
  signedIn(): Promise<boolean>
}

/** Does what the creator asked of the TikTok window, and starts TikTok first where that is needed. Never fails. */
export async function runDirectTikTokNavigation(action: unknown, parts: NavigationParts): Promise<boolean> {
  const { reading, start, navigate, signedIn } = parts
  const known = tiktokWindowActions.find((name) => name === action)
  if (!known || known === 'forget-sign-in') return false
  try {
    if (!reading()) {
      if (known === 'hide') return true
      await start()
      if (!reading()) return false
    }
    if (known !== 'sign-in-if-needed') return navigate(known)
    return (await signedIn().catch(() => false)) || navigate('sign-in')
  } catch {
    return false
  }
}
