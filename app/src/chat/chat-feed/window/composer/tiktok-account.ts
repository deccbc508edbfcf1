/** Finds out which TikTok account is signed in, and that it may write; throws the reason why not. */
export type CheckTikTokAccount = (creator: string) => Promise<string>

/** The TikTok account that a message would be sent from. */
export interface TikTokAccount {
  /** Empty until a check found it. */
  readonly name: string
  readonly checking: boolean
  /** Also ignores a check that is still running. */
  forget(): void
  /** Answers the error when the account can't write. A check that a newer one replaced answers nothing. */
  check(ask: CheckTikTokAccount, creator: string): Promise<unknown>
}

export function createTikTokAccount(changed: () => void): TikTokAccount {
  let name = ''
  let running: symbol | undefined

  function forget(): void {
    name = ''
    running = undefined
  }

  return {
    get name() {
      return name
    },
    get checking() {
      return running !== undefined
    },
    forget,
    async check(ask, creator) {
      forget()
      const asked = Symbol('account check')
      running = asked
      changed()
      let failure: unknown
      let found = ''
      try {
        found = await ask(creator)
      } catch (error) {
        failure = error
      }
      if (running !== asked) return undefined
      name = found
      running = undefined
      return failure
    },
  }
}
