/*
 * Answers a manual update check with dialogs. The check asks for the latest release, then ends in
 * one of three ways: nothing published for this system, already up to date, or an offer to install
 * or to open the download page. Errors thrown on the way end in a single failure dialog.
 */
import { type Core, forThePage } from '../../core/main/index.ts'
import { HOSTED_PAGES } from '../../core/service-contract.ts'
import type { UpdateAsker } from './update-install.ts'

export const openDownloadPage = (core: Core) => core.openInBrowser(core.apiBase + HOSTED_PAGES.download)

/** What "Check for Updates…" in the menu does. It tells every outcome itself. */
export async function checkForUpdates(options: UpdateAsker): Promise<void> {
  const { core } = options
  try {
    await lookAndOffer(options)
  } catch (error) {
    core.status.say('Update failed.')
    const told = forThePage(error)
    await core.showDialog({
      type: 'error',
      title: 'Update Failed',
      message: 'QIV Tavrin could not install the update.',
      detail: (told instanceof Error && told.message) || 'Try again later.',
    })
  }
}

/** The system's message box doesn't scroll: long notes would push its buttons off the screen. */
function beginningOf(notes: string): string {
  // Cuts to 1200 characters first, then to 15 lines: 20 lines of 30 characters pass the first cut
  // and lose five lines in the second. Empty notes stay empty, so the caller's fallback sentence
  // appears.
  const beginning = notes.slice(0, 1200).split('\n').slice(0, 15).join('\n')
  return beginning === notes ? notes : `${beginning}…`
}

async function lookAndOffer({ core, state, releases, install }: UpdateAsker): Promise<void> {
  // An old failure is cleared before looking again, but not while an update is under way.
  if (!state.inProgress) state.clearFailure()
  const update = await releases.refreshLatestUpdate()
  if (!update.availableOnThisPlatform) {
    await core.showDialog({
      type: 'info',
      title: 'Platform Update Not Published Yet',
      message: 'Automatic updates are not published for this operating system yet.',
      detail: 'QIV Tavrin will never attempt to run the Windows installer here. Your settings and account remain safe.',
    })
    return
  }
  if (!state.isNew(update)) {
    await core.showDialog({
      type: 'info',
      title: 'QIV Tavrin Updates',
      message: 'QIV Tavrin is up to date.',
      detail: `You are running version ${core.host.version}.`,
    })
    return
  }
  // Decided once, so that the button's label and what it does can't differ.
  const installs = state.roadOf(update) === 'install'
  const pressed = await core.showDialog({
    type: 'info',
    title: 'QIV Tavrin Update Available',
    message: `Version ${update.version} is available.`,
    detail: beginningOf(update.releaseNotes) || 'A newer version of QIV Tavrin is ready.',
    buttons: [installs ? 'Download and Install' : 'Open Download Page', 'Later'],
  })
  // The answer is the button's index: 0 is the first one, and anything else leaves the update for
  // later.
  if (pressed !== 0) return
  if (installs) await install.downloadAndInstall(update)
  else await openDownloadPage(core)
}
