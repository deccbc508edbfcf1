/** What has to stand before the setup may be finished. */
export interface SetupEssentials {
  paired: boolean
  serverOnline: boolean
  /** Platforms are chosen, and all of them are connected. */
  platformsConnected: boolean
}

export const homeSetupLeadCopy = {
  headline: 'Let’s set up your stream.',
  copy: 'A few short steps connect your account and platforms, let you hear your Tavrin and add it to your broadcast. Your progress is saved as you go.',
  start: 'Start setup',
  resume: 'Continue setup',
} as const

export const CONNECT_FIRST = 'Continue unlocks once this computer is connected.'
export const PLATFORMS_FIRST = 'Continue unlocks once every platform you chose is connected.'

export function setupEssentialsReady({ paired, serverOnline, platformsConnected }: SetupEssentials): boolean {
  return paired && serverOnline && platformsConnected
}

export interface BeginnerSetup extends SetupEssentials {
  defaultsApplied: boolean
  voiceReady: boolean
  overlaySourceAdded: boolean
  alertSourceAdded: boolean
  privateTestPassed: boolean
}

/** Whether a first stream has everything. A microphone is no part of that. */
export function beginnerSetupReady(setup: BeginnerSetup): boolean {
  const { defaultsApplied, voiceReady, overlaySourceAdded, alertSourceAdded, privateTestPassed } = setup
  const done = defaultsApplied && voiceReady && overlaySourceAdded && alertSourceAdded && privateTestPassed
  return done && setupEssentialsReady(setup)
}

/** What still keeps the setup from being finished, as parts of a sentence. `chosen`: the creator said where they stream. */
export function setupEssentialsMissing(
  { paired, serverOnline, platformsConnected }: SetupEssentials,
  chosen = true,
): string[] {
  return [
    ...(paired ? [] : ['connect this computer to your QIV account']),
    ...(platformsConnected ? [] : [chosen ? 'connect the platforms you chose' : 'choose where you stream']),
    ...(serverOnline ? [] : ['wait for the QIV service to come back online']),
  ]
}

export interface SetupFinishAction {
  label: string
  /** The setup is complete from then on; otherwise it only steps aside. */
  completes: boolean
}

/** Who has finished once stays finished, whatever their connections look like later. */
export function setupFinishAction(alreadyComplete: boolean, essentialsReady: boolean): SetupFinishAction {
  if (alreadyComplete) return { label: 'Close review', completes: true }
  return essentialsReady ? { label: 'Finish setup', completes: true } : { label: 'Finish later', completes: false }
}

export function setupLeaveLabel(alreadyComplete: boolean): string {
  return alreadyComplete ? 'Close review' : 'Finish later'
}

export interface SetupStanding {
  complete: boolean
  /** The creator chose to finish later. */
  deferred: boolean
  streamActive: boolean
}

/** Whether Home leads into the setup, in place of its everyday overview. */
export function homeLeadsWithSetup({ complete, deferred, streamActive }: SetupStanding): boolean {
  return !complete && !deferred && !streamActive
}

export function homeGreeting(name: string | undefined, setupComplete: boolean): string {
  const known = (name ?? '').trim().toUpperCase()
  if (!known) return setupComplete ? 'YOUR CREATOR COMMAND CENTER' : 'WELCOME'
  return `${setupComplete ? 'WELCOME BACK' : 'WELCOME'}, ${known}`
}

/** Until the setup is finished, it takes the place of the tours that look over its result. */
export function missionGuideSetupTarget(tourId: string, setupComplete: boolean): 'wizard' | 'tour' {
  return !setupComplete && (tourId === 'ready' || tourId === 'first-stream') ? 'wizard' : 'tour'
}

export interface HeaderButtonStanding {
  streamActive: boolean
  paired: boolean
  setupOpen: boolean
  route: string
  homeSetupLead: boolean
}

/** The header's session button steps aside where the page has the next step itself. The end is always in reach. */
export function headerSessionButtonHidden(standing: HeaderButtonStanding): boolean {
  const { streamActive, paired, setupOpen, route, homeSetupLead } = standing
  if (streamActive) return false
  if (setupOpen) return true
  if (paired) return false
  return route === 'connections' || (route === 'command' && homeSetupLead)
}
