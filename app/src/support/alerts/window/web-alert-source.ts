/*
 * Links the alerts page and the web alert page in both directions. A card on the alerts route
 * leads to the web section, and a bar on the hosted page leads back.
 */
import type { HostedPages } from '../../../base/hosted-pages/window/index.ts'
import { createButton, createCard } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'

/** Some scenes still show the control center's own alert page. It is changed there, and has nothing of the alerts here. */
export function mountWebAlertSource(
  { frame, navigation }: Pick<Shell, 'frame' | 'navigation'>,
  hosted: Pick<HostedPages, 'provideContextBar'>,
): void {
  // A function that builds the card, handed to the frame instead of a finished element.
  const card = () =>
    createCard(
      {
        id: 'existingWebAlerts',
        title: 'Advanced · existing web alert source',
        help: 'Already using an QIV web alert URL? Manage that source here. Its settings are separate from the desktop sounds, images, and event rules above.',
      },
      createButton('Manage existing web alerts', 'secondary', () => navigation.showStreamSection('web-alerts')),
    )
  frame.place(card, { panel: 'localAlertPanel', routes: ['alert-studio'], order: 5 })
  // The hosted page has a context bar for its controls, so the way back is given there and not as
  // a card.
  hosted.provideContextBar('existingWebAlertNav', {
    controls: createButton('Back to Alerts', 'secondary', () => navigation.showStreamSection('alerts')),
  })
}
