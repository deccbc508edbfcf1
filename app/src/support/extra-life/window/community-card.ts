/*
 * Builds a studio card whose button sends a community cue over the bridge for the open project and
 * format. `share` saves pending edits, sends the cue and reports in the status line, while
 * `update` derives visibility, hints and the button's state from the layout and switches. The two
 * share `isBusy`. `update` is returned with the root because nothing here watches the studio for
 * changes.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { createButton, createCard, createStatusLine, element, show } from '../../../base/page-tools/window/index.ts'
import type { StudioCard, StudioTools } from '../../../stream/overlay-studio/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { openGoal } from '../../charity/charity-settings.ts'
import { isExtraLife } from '../../fundraiser/charity-goal.ts'
import { extraLifeCommunityAllowed } from '../community-cue.ts'
import type { ExtraLifeBridge } from './extra-life-bridge.ts'

const texts = {
  help: 'A short celebration that everybody who watches sees at once. Nothing is posted or counted.',
  notReactive: 'It needs your fundraiser on stream, and an Extra Life design that reacts to what happens.',
  saving: 'Saving before the community moment…',
  failed: 'Community moment could not be sent. Your setup is kept.',
} as const

/** Lets the creator celebrate with everybody who watches. */
export function createCommunityCard(
  { editing, switches, onStream }: StudioTools,
  bridge: Pick<ExtraLifeBridge, 'extraLifeCommunityCue'>,
  { openDesign }: Pick<ProjectEditor, 'openDesign'>,
): StudioCard {
  const status = createStatusLine('extraLifeCommunityStatus')
  const button = createButton('Celebrate with everybody', 'secondary', () => void share())
  const obstacle = element('p', { class: 'help', text: texts.notReactive })
  const design = createButton('Extra Life designs', 'quiet', () => openDesign('charity', 'extra-life'))
  const root = createCard(
    { id: 'extraLifeCommunity', title: 'Community moment', help: texts.help },
    element('div', { class: 'actions' }, button, design),
    obstacle,
    status.root,
  )
  let isBusy = false
  // Reads the editing state afresh, so a later call shows whether creator, project or format has
  // moved on.
  const request = () => {
    const { id: projectId, canvasFormat: format } = editing.project
    return { creatorId: editing.creator, projectId, format }
  }

  async function share(): Promise<void> {
    const asked = request()
    if (isBusy || !asked.creatorId) return
    // Each call builds a new object, so the two are compared as text.
    const isSame = () => JSON.stringify(request()) === JSON.stringify(asked)
    isBusy = true
    update()
    try {
      // A project without unsaved edits skips the save. When the save gives nothing truthy, no cue
      // is sent.
      const saved = !editing.state.dirty || (await editing.save(texts.saving))
      if (saved && isSame()) {
        const { formats } = await bridge.extraLifeCommunityCue(asked)
        const words = `Community moment queued for open ${formats.join(' and ')} sources. No chat post or total change.`
        // The switch is passed as on, so only the layout decides here. A non-empty answer replaces
        // the success words.
        const why = onStream.missed('charity', (layout) => extraLifeCommunityAllowed(layout, true))
        if (isSame()) status.say(why || words, why ? 'waiting' : 'good')
      }
    } catch (error) {
      if (isSame()) status.say(friendlyBridgeError(error, texts.failed), 'bad')
    }
    // Reached after success, failure and a skipped cue alike, since the catch keeps errors from
    // leaving `share`.
    isBusy = false
    update()
  }

  function update(): void {
    const isOn = switches.list.some(({ id, enabled }) => id === 'charity' && enabled)
    const isAllowed = extraLifeCommunityAllowed(editing.layout, isOn)
    show(root, isExtraLife(openGoal(editing.layout)))
    for (const help of [obstacle, design]) show(help, !isAllowed)
    button.disabled = isBusy || !isAllowed
  }
  return { root, update }
}
