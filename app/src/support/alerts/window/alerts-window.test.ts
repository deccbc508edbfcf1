/*
 * Drives the alerts window through its page as a creator would, by button names and field labels,
 * and checks the texts on the page and the calls that reach the fake bridge. Most tests open the
 * page, press and change things, wait with settled for the bridge's answers, and then look. The
 * helpers search the whole document, which works because mountFakeAlerts empties the body before
 * each mount.
 */
import { expect, test, vi } from 'vitest'
import { withWidgetShown } from '../../../stream/overlay-projects/layout-items.ts'
import { withStreamFormat } from '../../../stream/overlay-projects/stream-format.ts'
import { mountFakeAlerts, settled } from './fake-alerts-window.ts'

/**
 * A missing element reads as an empty text, so a comparison with '' doesn't prove that the element
 * is there.
 */
const text = (selector: string) => document.querySelector(selector)?.textContent ?? ''
const find = <Wanted extends HTMLElement>(selector: string) => document.querySelector<Wanted>(selector)!
const press = (name: string) => {
  // The aria-label goes before the visible text, since many cards have a button that just reads
  // “Edit”. The name must match exactly, the first match wins, and a missing button makes the
  // click below throw.
  const named = [...document.querySelectorAll('button')].find(
    (button) => (button.getAttribute('aria-label') ?? button.textContent) === name,
  )
  named!.click()
}

function controlOf<Control extends HTMLElement>(label: string): Control {
  // The label's text must match exactly, and its htmlFor must lead to the control's id.
  const name = [...document.querySelectorAll('label')].find(({ textContent }) => textContent === label)!
  return find<Control>(`#${name.htmlFor}`)
}

function change(label: string, value: string): void {
  const control = controlOf<HTMLInputElement>(label)
  control.value = value
  // Setting a value by script fires no event, so the change is announced by hand; it bubbles to
  // reach listeners on a surrounding form as well.
  control.dispatchEvent(new Event('change', { bubbles: true }))
}
/**
 * The child selector leaves out status lines deeper in the editor, such as the one of the gift
 * sizes.
 */
const editorSays = () => text('.alertEditor > .formFoot .statusLine')
/**
 * Despite the exclamation mark, this gives undefined when no card has the title; tests for deleted
 * alerts rely on that.
 */
const cardOf = (title: string) =>
  [...document.querySelectorAll('.alertCard')].find((card) => card.querySelector('strong')?.textContent === title)!

test('an alert is saved with what was edited, and goes back to its default', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Edit Raids')
  expect(editorSays()).toContain('not customized yet')
  change('Volume', '50')
  press('Save')
  await settled()
  const raids = expect.objectContaining({ id: 'general-raid', platform: 'all', eventType: 'raid' })
  // Only what was changed is sent: 50 in the field becomes a volume of 0.5, and the rule it starts
  // from goes along separately.
  expect(bridge.editAlertRule.mock.lastCall).toEqual([raids, { volume: 0.5 }])
  expect([editorSays(), cardOf('Raids').textContent]).toEqual([
    'Saved. Your alert uses this from the next event.',
    expect.stringContaining('Customized'),
  ])
  press('Reset Raids')
  await settled()
  expect(cardOf('Raids').textContent).not.toContain('Customized')
})

test('a save whose outcome is open says so, and keeps the draft', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Edit Bits')
  change('Volume', '35')
  // Electron puts such a prefix before an error from the main process. A timeout doesn't tell
  // whether the rule was stored, so the editor may claim neither success nor failure.
  const wrapped =
    "Error invoking remote method 'alerts:edit-rule': TimeoutError: The operation was aborted due to timeout"
  bridge.editAlertRule.mockRejectedValueOnce(new Error(wrapped))
  press('Save')
  await settled()
  expect(editorSays()).toContain('could not be confirmed')
  press('Save')
  await settled()
  // The second save sends 0.35 again without anything being typed anew, which shows that the draft
  // outlived the error.
  expect(bridge.editAlertRule.mock.lastCall?.[1]).toEqual({ volume: 0.35 })
})

test('a save that is late leaves the alert alone that was opened meanwhile', async () => {
  const { bridge, choose, open } = mountFakeAlerts()
  choose({ id: 'big', kind: 'sound', name: 'big.mp3', fileName: 'big.mp3', mimeType: 'audio/mpeg' })
  await open('alert-studio')
  press('Edit Bits')
  press('Add a size range')
  change('From', '1000')
  press('Add a sound…')
  await settled()
  // Holds back the answer to the first save until another alert is open in the editor.
  const late = Promise.withResolvers<void>()
  // The usual implementation is taken out first, so that the delayed call still stores the rule;
  // only the next call is delayed.
  const save = bridge.editAlertRule.getMockImplementation()!
  bridge.editAlertRule.mockImplementationOnce(async (...edit) => {
    await late.promise
    return save(...edit)
  })
  press('Save')
  press('Edit KICKs')
  press('Add a size range')
  change('From', '700')
  late.resolve()
  await settled()
  // The late answer has to reach the card in the list, but not the editor, which shows KICKs by
  // now.
  expect(cardOf('Bits').textContent).toContain('Customized')
  expect(text('.alertEditor header')).toContain('KICKs')
  // The half-written range for KICKs keeps its 700, and no message about the Bits range appears
  // beside it.
  expect([find('.giftSizes .statusLine').textContent, find<HTMLInputElement>('.giftSizes input').value]).toEqual([
    '',
    '700',
  ])
  // A field in a hidden form would keep its value too, so this checks that the range form is still
  // open.
  expect(find('.giftSizes input').closest('[hidden]')).toBeNull()
})

test('an alert is added for one gift, and deleted only when that is confirmed', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Add an alert')
  change('Platform', 'tiktok')
  change('Event', 'gift')
  const name = find<HTMLInputElement>('.addAlert input')
  // The blanks test trimming, and the markup must show up as plain text in the title. No event
  // follows, so the form has to read the field when the button is pressed.
  name.value = ' <b>Rose</b> '
  press('Choose sound and picture')
  press('Save')
  await settled()
  const title = 'Gift · <b>Rose</b>'
  expect(cardOf(title).textContent).toContain('No sound or picture yet.')
  press('Add an alert')
  // Differs from the saved name only in case and in the missing blanks, and still counts as the
  // same alert. Enter has to do what the button does.
  name.value = '<B>ROSE</B>'
  name.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }))
  expect(text('.addAlert > .formFoot .statusLine')).toContain('You already have this alert.')
  press(`Delete ${title}`)
  // The first press only asks; the rule is deleted by the second one, under another button name.
  expect(bridge.deleteAlertRule).not.toHaveBeenCalled()
  // Whoever uses the keyboard confirms where they are.
  expect(document.activeElement?.getAttribute('aria-label')).toBe(`Confirm delete ${title}`)
  press(`Confirm delete ${title}`)
  await settled()
  expect(cardOf(title)).toBeUndefined()
})

test('among many alerts the creator finds theirs, and sees the one that they add', async () => {
  const { bridge, open } = mountFakeAlerts()
  for (let gift = 0; gift < 30; gift += 1) {
    // Stored through the bridge before the page opens, so that the first load brings them. Even
    // the id '0' is kept by the fake, as it is a string that isn't empty.
    await bridge.editAlertRule({ id: `${gift}`, platform: 'tiktok', eventType: 'gift', detail: `Café ${gift}` }, {})
  }
  await open('alert-studio')
  const search = find<HTMLInputElement>('.alertSection input[type=search]')
  // Each word may match another part, here the platform and the name, and neither case nor accents
  // count: “cafe” finds “Café”. The search listens to input, not to change.
  search.value = 'tiktok cafe 17'
  search.dispatchEvent(new Event('input'))
  expect(
    [...document.querySelectorAll('[data-section=extra] [data-key] strong')].map(({ textContent }) => textContent),
  ).toEqual(['Gift · Café 17'])
  // The search narrows only the section of extra alerts; the standard cards stay.
  expect(cardOf('Follows')).toBeDefined()
  press('Add an alert')
  // This card was filtered out a moment ago. Adding an alert ends the search, as the new one could
  // otherwise be out of sight.
  expect(cardOf('Gift · Café 3')).toBeDefined()
})

test('an alert that is given another event belongs to another card from then on', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Add an alert')
  change('Platform', 'tiktok')
  change('Event', 'gift')
  find<HTMLInputElement>('.addAlert input').value = 'Rose'
  press('Choose sound and picture')
  press('Save')
  await settled()
  // One value carries both platform and event, so a single choice changes two fields of the rule.
  change('For', 'kick raid')
  press('Save')
  await settled()
  // The gift's id is emptied along with the move, as a raid has no gift, while the name Rose stays
  // and shows in the title.
  expect(bridge.editAlertRule.mock.lastCall?.[1]).toEqual({ platform: 'kick', eventType: 'raid', giftId: '' })
  expect([text('#alertQuickTitle'), cardOf('Raid · Rose').textContent]).toEqual([
    'Raid · Rose',
    expect.stringContaining('Kick'),
  ])
})

test('the picture of the gift that came is offered to the alerts that a TikTok gift can play', async () => {
  const { bridge, open } = mountFakeAlerts()
  // Without an id the fake stores this as 'new'. The flag for the gift picture is set although no
  // Twitch event can use it.
  await bridge.editAlertRule({ platform: 'twitch', eventType: 'gift', detail: 'Cheer' }, { useTikTokGiftImage: true })
  await open('alert-studio')
  const pictures = () => [...controlOf<HTMLSelectElement>('Picture or video').options].map(({ text }) => text)
  press('Edit Bits · Cheer')
  expect(pictures()).toEqual(['No picture'])
  press('Advanced options')
  change('For', 'tiktok gift')
  expect(pictures()).toEqual(['No picture', 'TikTok gift picture (received gift)'])
  change('Picture or video', 'tiktok-gift-picture')
  // Moving to an event without gift pictures drops the choice that was just made. Going back to
  // TikTok offers the picture again but doesn't select it, so false is saved, also in place of the
  // stored true.
  change('For', 'kick raid')
  expect(pictures()).toEqual(['No picture'])
  change('For', 'tiktok gift')
  press('Save')
  await settled()
  expect(bridge.editAlertRule.mock.lastCall?.[1]).toMatchObject({ platform: 'tiktok', useTikTokGiftImage: false })
})

test('a platform’s own alert can be kept for one viewer', async () => {
  const { open } = mountFakeAlerts()
  await open('alert-studio')
  press('Platforms: Follows on each platform')
  press('Add Twitch alert')
  press('Save')
  await settled()
  expect(cardOf('Follows').textContent).toContain('Own alert on Twitch.')
  // With a name, the rule no longer stands for all follows on Twitch. It gets a card of its own,
  // and the Follows card loses its remark.
  change('Specific name (optional)', 'Ada')
  press('Save')
  await settled()
  expect([cardOf('Follow · Ada').textContent, cardOf('Follows').textContent]).toEqual([
    expect.stringContaining('Twitch'),
    expect.not.stringContaining('Own alert'),
  ])
})

test('an alert that was deleted elsewhere isn’t brought back by an open editor', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Edit Bits')
  press('Save')
  await settled()
  change('Volume', '10')
  // The Bits rule was saved without an id, so the fake named it 'new'. Deleting it through the
  // bridge happens behind the editor's back, while a volume of 10 is still unsaved.
  await bridge.deleteAlertRule('new')
  await open('alert-studio')
  press('Save')
  await settled()
  // The empty id asks for a new rule instead of reviving the deleted one, and the 10 from the old
  // draft isn't among the edits.
  expect(bridge.editAlertRule.mock.lastCall).toEqual([expect.objectContaining({ id: '' }), {}])
})

test('a file that is added is used once the alert is saved', async () => {
  const { bridge, choose, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Edit Follows')
  const ding = { id: 'ding', kind: 'sound', name: 'ding.mp3', fileName: 'ding.mp3', mimeType: 'audio/mpeg' } as const
  choose(ding)
  press('Add a file: Sound')
  await settled()
  // Adding a file stores the file alone; the rule isn't touched before Save, hence no calls so
  // far.
  expect([editorSays(), bridge.editAlertRule.mock.calls.length]).toEqual([
    'ding.mp3 added. Save to use it for this alert.',
    0,
  ])
  press('Save')
  await settled()
  expect(bridge.editAlertRule.mock.lastCall?.[1]).toEqual({ soundAssetId: 'ding' })
})

test('a new setup is told to be silent, and one press gives all its alerts a sound', async () => {
  const { bridge, choose, open } = mountFakeAlerts()
  await open('alert-studio')
  const offer = find('.alertSoundOffer > .actions')
  expect(offer.hidden).toBe(false)
  choose({ id: 'ding', kind: 'sound', name: 'ding.mp3', fileName: 'ding.mp3', mimeType: 'audio/mpeg' })
  press('Add a sound')
  await settled()
  // One rule for all events is enough, since alerts without a sound of their own fall back to it.
  expect(bridge.editAlertRule.mock.lastCall).toMatchObject([{ id: 'general-all' }, { soundAssetId: 'ding' }])
  expect([offer.hidden, text('.alertSoundOffer .statusLine')]).toEqual([
    true,
    '“ding.mp3” now plays for every alert without its own.',
  ])
})

test('bigger gifts get a sound of their own, also one that is added for them', async () => {
  const { bridge, choose, open } = mountFakeAlerts()
  const asset = { id: 'big', kind: 'sound', name: 'big.mp3', fileName: 'big.mp3', mimeType: 'audio/mpeg' } as const
  choose(asset)
  await open('alert-studio')
  press('Edit Bits')
  press('Add a size range')
  change('From', '1000')
  press('Save range')
  // A range that changes neither sound nor picture would have no effect, so it is refused.
  expect(text('.giftSizes .statusLine')).toBe('Choose a sound or a picture for each size range.')
  press('Add a sound…')
  await settled()
  expect(text('.giftSizes .statusLine')).toBe('big.mp3 added. Save the range to use it.')
  press('Save range')
  await settled()
  // The text 1000 is sent as a number, and a range without an upper end carries no field for it.
  expect(bridge.editAlertRule.mock.lastCall?.[1]).toEqual({ giftRanges: [{ minimum: 1000, soundAssetId: 'big' }] })
  // The amount and the sound sit in neighbouring elements, so textContent joins them without a
  // space.
  expect(text('.giftSizes .rows')).toContain('1,000 Bits or moreSound: big.mp3')
})

test('whoever saves the alert saves the size that they have just written, too', async () => {
  const { bridge, choose, open } = mountFakeAlerts()
  choose({ id: 'big', kind: 'sound', name: 'big.mp3', fileName: 'big.mp3', mimeType: 'audio/mpeg' })
  await open('alert-studio')
  press('Edit Bits')
  press('Add a size range')
  change('From', '1000')
  press('Save')
  await settled()
  // The unfinished range stops the whole save, so that it isn't lost without a word.
  expect(editorSays()).toBe('Choose a sound or a picture for each size range.')
  press('Add a sound…')
  await settled()
  press('Save')
  await settled()
  // Comparing all calls, not just the last, proves that the refused save sent nothing and the next
  // one sent the range once.
  expect(bridge.editAlertRule.mock.calls.map(([, edits]) => edits)).toEqual([
    { giftRanges: [{ minimum: 1000, soundAssetId: 'big' }] },
  ])
  // A range form in which nothing was written doesn't block the save and adds nothing to it.
  press('Add a size range')
  press('Save')
  await settled()
  expect(bridge.editAlertRule.mock.lastCall?.[1]).toEqual({})
})

test('a size that was left half written keeps no other alert from being saved', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Edit Bits')
  press('Add a size range')
  change('From', '1000')
  // Opening another alert drops the unfinished Bits range; otherwise its missing sound would also
  // refuse the save for Raids.
  press('Edit Raids')
  change('Volume', '50')
  press('Save')
  await settled()
  expect(bridge.editAlertRule.mock.lastCall?.[1]).toEqual({ volume: 0.5 })
})

test('no test is sent while this computer isn’t connected', async () => {
  const { draw, open, view } = mountFakeAlerts()
  await open('alert-studio')
  // Looked up anew for each check, so the test doesn't depend on the button staying the same
  // element.
  const button = () => [...document.querySelectorAll('button')].find((one) => one.textContent === 'Send a test alert')!
  const said = () => [button().disabled, button().closest('.card')!.querySelector('.statusLine')!.textContent]
  // The view is the very object that the shell uses as its status, but the page takes notice only
  // when a drawing runs.
  view.connected = false
  draw({})
  expect(said()).toEqual([true, 'Connect this computer to change alerts. Private previews remain available.'])
  view.connected = true
  draw({})
  expect(said()).toEqual([false, ''])
})

test('alerts stay in sight while the service doesn’t know this computer, and can’t be changed', async () => {
  const { bridge, view, draw, open } = mountFakeAlerts()
  await open('alert-studio')
  const enabled = () =>
    [...document.querySelectorAll<HTMLButtonElement>('.alertCard button')]
      .filter(({ disabled }) => !disabled)
      .map(({ textContent }) => textContent)
  expect(enabled()).toContain('Platforms')
  view.connected = false
  draw({})
  // The visible texts are compared, and the set folds the many Edit buttons into one. Looking into
  // an alert stays possible, as it changes nothing.
  expect(new Set(enabled())).toEqual(new Set(['Edit']))
  press('Edit Raids')
  press('Save')
  await settled()
  // Save can still be pressed but gives the reason, and the empty list shows that the bridge
  // wasn't asked.
  expect([editorSays(), bridge.editAlertRule.mock.calls]).toEqual([
    'Connect this computer to change alerts. Private previews remain available.',
    [],
  ])
})

test('a test says whether viewers see it', async () => {
  const { bridge, editing, draw, open } = mountFakeAlerts()
  editing.creatorChanged('ann')
  draw({})
  await open('alert-studio')
  press('Edit Raids')
  press('Test on stream')
  await settled()
  // The rule is for all platforms, but a test event needs one, so Twitch is sent for it.
  expect(bridge.testAlert).toHaveBeenCalledWith({ platform: 'twitch', eventType: 'raid', detail: '' })
  expect(editorSays()).toContain('Your streaming software doesn’t show it yet.')
  // An open output means that the streaming software shows the source; with it, the switched-off
  // widget is the next obstacle to be named.
  const openOutputs = [{ kind: 'alerts-giveaways', project: 'live', format: 'landscape' }] as const
  const switched = (enabled: boolean) => [{ id: 'alerts', enabled, revision: '1', changedAt: null }] as const
  draw({ openOutputs, widgetModules: [...switched(false)] })
  press('Test on stream')
  await settled()
  expect(editorSays()).toContain('Alerts are switched off, so your stream shows none.')
  draw({ openOutputs, widgetModules: [...switched(true)] })
  press('Test on stream')
  await settled()
  // The end of the pattern matters: with the source open and alerts on, no further warning may
  // follow.
  expect(editorSays()).toMatch(/Test alert queued\. Keep the source visible in your broadcaster\.$/)
  // Left unsaved on purpose, as a test plays the stored rule and the editor has to say so.
  change('Start the sound at second', '3')
  press('Test on stream')
  await settled()
  expect(editorSays()).toMatch(/It plays what is saved, without your changes\.$/)
  // What only Kick sends plays the alert of all gifts for now.
  press('Edit KICKs')
  press('Test on stream')
  expect(bridge.testAlert).toHaveBeenLastCalledWith({ platform: 'kick', eventType: 'gift', detail: '' })
})

test('the editor sums up what an alert plays, and leads back to the button that opened it', async () => {
  const { open } = mountFakeAlerts()
  await open('alert-studio')
  const edit = find<HTMLButtonElement>('[aria-label="Edit Raids"]')
  // Calling click by script doesn't move the focus as a real press does, so both buttons are
  // focused by hand.
  edit.focus()
  edit.click()
  change('Volume', '35')
  // The summary follows the draft: 35% shows before anything is saved.
  expect(text('[data-aq-summary]')).toBe('No sound · No picture · 35% · 6 seconds.')
  const close = find<HTMLButtonElement>('[data-aq-close]')
  close.focus()
  close.click()
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Edit Raids')
})

test('an alert with the picture of the gift that came is tried with a gift whose picture is known', async () => {
  const { bridge, open } = mountFakeAlerts()
  await open('alert-studio')
  press('Edit TikTok gifts')
  // The unsaved choice is enough to require a known gift picture. The fake catalog is empty at
  // first, so no test is sent.
  change('Picture or video', 'tiktok-gift-picture')
  press('Test on stream')
  await settled()
  expect(editorSays()).toContain('Refresh TikTok gifts during a LIVE')
  expect(bridge.testAlert).not.toHaveBeenCalled()
  const rose = { giftId: '5655', name: 'Rose', imageUrl: 'https://p16.tiktokcdn.com/rose.png' }
  // Cap comes first but has no picture, so the test has to pass over it and use Rose. The cast is
  // needed because the mock's type is that of an empty list.
  bridge.tiktokGiftCatalog.mockResolvedValue([{ giftId: '1', name: 'Cap' }, rose] as never)
  press('Test on stream')
  await settled()
  expect(bridge.testAlert).toHaveBeenCalledWith({
    platform: 'tiktok',
    eventType: 'gift',
    detail: 'Rose',
    giftId: '5655',
  })
})

test('an alert that no gift plays is tried as it is, whatever picture was saved with it', async () => {
  const { bridge, open } = mountFakeAlerts()
  const follows = { id: 'general-follow', platform: 'all', eventType: 'follow', detail: '' }
  // The flag can be stored with an event that has no gift. The empty catalog must not stop the
  // test here, nor may a gift be added to it.
  await bridge.editAlertRule(follows, { useTikTokGiftImage: true })
  await open('alert-studio')
  press('Edit Follows')
  press('Test on stream')
  await settled()
  expect(bridge.testAlert).toHaveBeenCalledWith({ platform: 'twitch', eventType: 'follow', detail: '' })
})

test('the addresses for streaming software are those of the open project, once it shows alerts', async () => {
  const { bridge, open, editing } = mountFakeAlerts()
  editing.creatorChanged('ann')
  await settled()
  // Opens a project that shows no alerts. The address therefore still leads to the project “live”
  // until the alert widget is shown in “ending”.
  editing.changeAll(() => ({ activeScene: 'ending' }))
  const copied = async () => {
    await open('alert-studio')
    press('Copy the portrait address')
    return bridge.copyDiagnostics.mock.lastCall
  }
  const pages = 'http://127.0.0.1:17841/browser/alerts-giveaways'
  expect(await copied()).toEqual([`${pages}/live?format=portrait`])
  editing.change((layout) => withWidgetShown(layout, 'alert', true))
  expect(await copied()).toEqual([`${pages}/ending?format=portrait`])
  // No source is connected, so the button for the format of the open project is the primary one;
  // that moves to portrait here.
  editing.changeAll((config) => withStreamFormat(config, 'portrait'))
  expect(find('#alertSources button.primary').getAttribute('aria-label')).toBe('Copy the portrait address')
})

test('what keeps alerts from the stream is said for as long as it lasts, the worst first', () => {
  const { draw } = mountFakeAlerts()
  const off = [{ id: 'alerts' as const, enabled: false, revision: '1', changedAt: null }]
  const overlayTrouble = 'Another program uses the port.'
  const said = () => {
    // The notice stays in the page and is hidden by itself or an ancestor, so its text counts only
    // while none of them is hidden.
    const notice = document.querySelector('.alertTrouble')!
    return notice.closest('[hidden]') ? '' : notice.textContent
  }
  // The second snapshot has two troubles at once, and only the port is expected to be named. The
  // last one is empty again and has to take the notice away.
  const seen = [
    {},
    { overlayTrouble, widgetModules: off },
    { widgetModules: off },
    { alertsTrouble: 'Damaged.' },
    {},
  ].map((snapshot) => {
    draw(snapshot)
    return said()
  })
  expect(seen).toEqual([
    '',
    expect.stringContaining(overlayTrouble),
    expect.stringContaining('Alerts are switched off'),
    expect.stringContaining('Damaged.'),
    '',
  ])
})

test('the alert feed’s trouble is said once, and its end once', async () => {
  // Must come before the mount, so that the timers of the polling are already the fake ones.
  vi.useFakeTimers()
  const { alerts, bridge, view, troubles, news } = mountFakeAlerts()
  const interactions: string[] = []
  alerts.interaction.add(({ detail }) => interactions.push(detail))
  const noticeAfter = async (success: boolean) => {
    // Only the next poll fails; after it the mock answers as usual again.
    if (!success) bridge.pollAlerts.mockRejectedValueOnce(new Error('offline'))
    await vi.advanceTimersByTimeAsync(2000)
    return troubles().length
  }
  const notices: unknown[] = []
  // The second failure in a row adds no notice, and the second success says nothing new: five
  // polls give one piece of news and two interactions.
  for (const success of [true, false, false, true, true]) notices.push(await noticeAfter(success))
  expect(notices).toEqual([0, 1, 1, 0, 0])
  expect(news).toEqual([expect.stringContaining('Alert updates reconnected')])
  expect(interactions).toEqual(['alert-poll-unavailable', 'alert-poll-recovered'])

  await noticeAfter(false)
  // Neither a drawing nor a session event announces ben. The next poll has to notice the new scope
  // by itself, which clears the trouble of ann's feed without a second message about reconnecting.
  view.creator = 'ben'
  expect(await noticeAfter(true)).toBe(0)
  vi.useRealTimers()
})
