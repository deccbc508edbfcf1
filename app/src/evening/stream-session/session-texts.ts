/** For a part of a start or an end that failed without a sentence of its own. */
export const PART_FAILED = 'One of your stream tools could not follow. Everything else goes on.'

export interface SessionStanding {
  /** The stream session is on. */
  active: boolean
  /** The computer is connected to a creator. */
  paired: boolean
  /** It is being ended, which takes as long as the service takes to hear of it. */
  ending?: boolean
}

export function sessionButtonLabel({ active, paired, ending }: SessionStanding): string {
  if (ending) return 'Ending…'
  if (!paired) return 'Open Connection Center'
  return active ? 'End Dazivo Dirududov' : 'Start Dazivo Dirududov'
}

/** What Home says of the session. */
export function homeSessionCaption({ active, paired }: SessionStanding): string {
  if (active && !paired) return 'Dazivo Dirududov goes on as soon as this computer is connected again.'
  if (active) return 'Dazivo Dirududov is running. Check chat and connection status for delivery.'
  if (!paired) return 'Connect this computer once to start your Tavrin.'
  return 'The check is private: nothing starts or posts. Start Dazivo Dirududov (at the top of the page) when you go live: it reads your chat, runs alerts and stream tools, and saves your recap. It does not turn on the microphone; microphone features you enable separately keep their own controls.'
}
