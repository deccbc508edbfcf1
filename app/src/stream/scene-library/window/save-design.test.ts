/*
 * Runs saveDesign against a real Editing whose storage is a variable in memory. Each test opens a
 * project with chosen fields, saves a design through the helper, then reads the layout back from
 * Editing. The cases cover when the fundraiser comes on stream, when the sidebar opens, and that a
 * refused save leaves the layout as it was.
 */
import { expect, test, vi } from 'vitest'
import { Editing } from '../../overlay-projects/editing.ts'
import type { OverlayStudioFormatLayout } from '../../overlay-projects/overlay-project.ts'
import { normalizeOverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { readProjects } from '../../overlay-projects/placed-projects.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../../stream-design/stream-design.ts'
import type { DesignScope } from '../library-designs.ts'
import { type DesignTools, saveDesign } from './save-design.ts'

const aurora = normalizeStreamDesign({ collection: 'aurora' })!
const extraLife = normalizeStreamDesign({ collection: 'extra-life' })!
const ownCampaign = { kind: 'participant', reference: '512345', currency: 'USD' }

/** A project with some fields of its own, in a window that knows whether Charity is on. */
async function open(fields: Partial<OverlayStudioFormatLayout>, { charity = true, refuses = false } = {}) {
  // Stands for the stored projects: loading answers it, and a successful save merges the edit over
  // it.
  let saved = readProjects({})
  const editing = new Editing({
    overlayStudioConfig: async () => saved,
    saveOverlayStudio: async (edit) => {
      // Throws before the stored value is replaced. The creator never reads this message, because
      // saveDesign puts its own sentence in its place.
      if (refuses) throw new Error('The disk is full.')
      saved = normalizeOverlayStudioConfig({ ...saved, ...edit })
      return saved
    },
  })
  editing.creatorChanged('ann')
  // Loading is asynchronous, and saveDesign throws while editing isn't ready.
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  editing.change(() => fields)
  const openSidebarRoute = vi.fn()
  const tools = {
    editing,
    widgets: { offered: () => (charity ? ['charity'] : []) },
    switches: { list: [] },
    shell: { navigation: { openSidebarRoute, focusFoundControl: vi.fn() } },
  } as unknown as DesignTools
  return {
    editing,
    openSidebarRoute,
    save: (scope: DesignScope, design?: StreamDesignSettings) => saveDesign(tools, scope, design),
  }
}

test('an Extra Life theme brings the creator’s own fundraiser on stream, and its page', async () => {
  const { editing, openSidebarRoute, save } = await open({ charityGoal: ownCampaign, charityDesign: aurora })
  await save('project', extraLife)
  expect(editing.layout).toMatchObject({ design: extraLife, charityEnabled: true })
  expect(editing.layout.charityGoal).toMatchObject({ reference: '512345', display: { layout: 'hospital' } })
  expect(editing.layout).not.toHaveProperty('charityDesign')
  expect(openSidebarRoute).toHaveBeenCalledWith('charity')
})

// The scope "charity" without a campaign stores the design and leaves charityEnabled false. With a
// campaign it also takes "charity" out of the hidden widgets. The sidebar stays shut, as that is
// kept for a design that brings the fundraiser itself.
test('a design for the fundraiser’s card puts the card on stream, but never an empty one', async () => {
  const empty = await open({})
  await empty.save('charity', aurora)
  expect(empty.editing.layout).toMatchObject({ charityDesign: aurora, charityEnabled: false })

  const { editing, openSidebarRoute, save } = await open({ charityGoal: ownCampaign, hiddenWidgetIds: ['charity'] })
  await save('charity', aurora)
  expect(editing.layout).toMatchObject({ charityDesign: aurora, charityEnabled: true, hiddenWidgetIds: [] })
  expect(openSidebarRoute).not.toHaveBeenCalled()
})

// A row holds the name, the scope, the state of the window, the fields of the project and part of
// the expected sentence. The first two are turned down before anything is saved. The last passes
// those checks and fails in the save, so it proves that the change is taken back.
test.each<[string, DesignScope, object, object, string]>([
  ['an Extra Life theme without a campaign', 'project', {}, {}, 'Choose your Extra Life participant or team campaign'],
  [
    'an Extra Life theme while Charity is off',
    'project',
    { charity: false },
    { charityGoal: ownCampaign },
    'Enable Charity in the editor',
  ],
  ['a design that can’t be saved', 'goal', { refuses: true }, {}, 'Design save unconfirmed.'],
])('%s is refused and changes nothing', async (_, scope, state, fields, sentence) => {
  const { editing, save } = await open(fields, state)
  const before = editing.layout
  await expect(save(scope, extraLife)).rejects.toThrow(sentence)
  expect(editing.layout).toEqual(before)
})

// With parts set to "frames" the same collection passes with Charity off and no campaign, and the
// fundraiser's own design survives.
test('frames alone need no fundraiser', async () => {
  const { editing, save } = await open({ charityDesign: aurora }, { charity: false })
  await save('project', { ...extraLife, parts: 'frames' })
  expect(editing.layout).toMatchObject({ charityEnabled: false, charityDesign: aurora })
})
