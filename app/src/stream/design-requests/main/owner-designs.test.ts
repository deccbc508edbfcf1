/*
 * Runs the whole path against a test center, from pairing to a saved design. The model is first
 * refused, then offered once the account holds the owner role. After that the window's steps
 * follow in their order: open a review, send the draft, and save with the review's id.
 */
import { openTestCenter } from '@qiv/control-center/testing'
import { expect, test } from 'vitest'
import { accountBridge } from '../../../base/account/bridge.ts'
import { openEvening } from '../../../base/account/main/fake-evening.ts'
import { overlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import { prepareOverlayDesignRequest } from '../../overlay-projects/overlay-design-proposal.ts'
import { completeOverlayWidgets } from '../../overlay-projects/overlay-starters.ts'
import { designRequestsBridge as table } from '../bridge.ts'

test('the owner of the service saves a reviewed design once, and nobody else is offered a model', async () => {
  const center = await openTestCenter()
  const { core, features, pair } = await openEvening(center)
  await pair(String((await center.hand({ do: 'pair' })).code))
  await features.account.heartbeat()
  expect(await core.ask(table.internalDesignAvailable)).toBe(false)
  await center.hand({ do: 'set', path: 'account.serviceAdministratorRole', value: 'owner' })
  await core.ask(accountBridge.runDiagnostics)
  expect(await core.ask(table.internalDesignAvailable)).toBe(true)

  const review = await core.ask(table.openInternalDesign, 'live')
  const { scenes } = await core.ask(overlayProjectsBridge.overlayStudioConfig)
  // The draft is prepared from the completed project, as the bridge does on its side, so that both
  // speak of the same widgets.
  const project = completeOverlayWidgets(scenes.find(({ id }) => id === 'live')!)
  const { request } = prepareOverlayDesignRequest(project)
  const answer = await core.ask(table.generateInternalDesign, review, 'Use the glass theme.', request)
  expect(JSON.parse(answer)).toMatchObject({ theme: 'glass' })
  // Both saves carry the same review id. The first uses it up, so the second is refused although
  // the edit is the same.
  const save = () =>
    core.ask(overlayProjectsBridge.saveOverlayStudio, { theme: 'glass' }, core.account.creatorId, review)
  expect(await save()).toMatchObject({ theme: 'glass' })
  await expect(save()).rejects.toThrow('changed')
  await center.close()
})
