/*
 * Drives the settings card through the page as a creator would: it finds fields by their labels,
 * changes them, presses the button and reads the status line. The tests cover which edits are
 * saved and for whom, how long a draft lives, and what is said when saving is refused, fails or
 * ends after the creator has changed. Each test mounts its own panel with a fake save, and has to
 * call update before it edits.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Profile } from '../../../base/core/service-contract.ts'
import { wait } from '../../../base/core/wait.ts'
import type { ChatReaderSettings } from '../bridge.ts'
import { createChatReaderSettings } from './chat-reader-settings-ui.ts'

/**
 * The 9 seconds and the chat access differ from what an empty profile gives (5 and off), so a test
 * can tell a shown profile from the defaults.
 */
const profile: Partial<Profile> = {
  chatReaderEnabled: true,
  readAllChat: false,
  rememberChat: true,
  chatRetentionDays: 30,
  chatCooldownSeconds: 9,
}
const nina = { creator: 'nina', online: true, profile }

function mount() {
  const save = vi.fn(async (_edits: Partial<ChatReaderSettings>, _creator: string): Promise<unknown> => undefined)
  const panel = createChatReaderSettings(save, () => false)
  document.body.replaceChildren(panel.root)
  // Goes from the label's exact text to the field by its id, so a field that loses its label fails
  // here.
  const field = (label: string) => {
    const named = [...document.querySelectorAll('label')].find(({ textContent }) => textContent === label)!
    return document.getElementById(named.htmlFor) as HTMLInputElement
  }
  // Setting a value by script fires no event, so the change has to be dispatched for the form to
  // notice the edit.
  const choose = (label: string, value: string) => {
    field(label).value = value
    field(label).dispatchEvent(new Event('change'))
  }
  const button = document.querySelector('button')!
  // Saving is asynchronous: the wait lets the promises settle before a test reads the status.
  const press = async () => {
    button.click()
    await wait(0)
  }
  const said = () => document.getElementById('chatReaderSettingsStatus')!.textContent
  return { save, panel, field, choose, button, press, said }
}

beforeEach(() => document.body.replaceChildren())

test('saves what was changed, for the creator who is shown', async () => {
  const { save, panel, choose, press, said } = mount()
  panel.update(nina)
  // The page knows only the text 'false'; the save below must receive the boolean.
  choose('Chat access', 'false')
  await press()
  expect(save).toHaveBeenCalledExactlyOnceWith({ chatReaderEnabled: false }, 'nina')
  expect(said()).toBe('Saved. Chat is not read aloud.')
})

test('a draft outlives snapshots, but not a change of creator', () => {
  const { panel, field, choose } = mount()
  panel.update(nina)
  choose('Seconds between messages', '20')
  // A snapshot with 10 seconds arrives while 20 is still an unsaved draft, and the draft stays.
  panel.update({ ...nina, profile: { ...profile, chatCooldownSeconds: 10 } })
  expect(field('Seconds between messages').value).toBe('20')
  // Another creator with an empty profile: nina's 20 has to go, and the defaults 5 and off appear.
  panel.update({ ...nina, creator: 'omar', profile: {} })
  expect([field('Seconds between messages').value, field('Chat access').value]).toEqual(['5', 'false'])
})

test('says why nothing can be changed, until it can', () => {
  const { panel, button, said } = mount()
  const reason = 'Reconnect to the QIV service to change chat reader settings.'
  panel.update({ ...nina, online: false })
  expect([button.disabled, button.title, said()]).toEqual([true, reason, reason])
  panel.update(nina)
  expect([button.disabled, button.title, said()]).toEqual([false, '', ''])
  panel.update({ ...nina, creator: '' })
  expect(said()).toMatch(/^Connect this computer to a creator/)
})

// Just below and just above the range of 1 to 60, a fraction, and nothing at all. Each is refused
// before the save is called, and the faulty field gets the focus.
test.each(['0', '61', '2.5', ''])('refuses a pause of "%s" seconds', async (value) => {
  const { save, panel, field, choose, press } = mount()
  panel.update(nina)
  choose('Seconds between messages', value)
  await press()
  expect(save).not.toHaveBeenCalled()
  expect(document.activeElement).toBe(field('Seconds between messages'))
})

test('a failure keeps the draft, and a late answer says nothing to another creator', async () => {
  const { save, panel, field, choose, press, said } = mount()
  panel.update(nina)
  choose('What to read', 'true')
  save.mockRejectedValueOnce(new Error('Creator changed.'))
  await press()
  expect([said(), field('What to read').value]).toEqual(['Creator changed.', 'true'])
  // The creator changes while the save is still running. It then succeeds, but “Saved” would be
  // shown to omar about nina's settings, so the status stays empty.
  save.mockImplementationOnce(async () => panel.update({ ...nina, creator: 'omar' }))
  await press()
  expect(said()).toBe('')
})

test('asks how long to remember only what is remembered', () => {
  const { panel, field, choose } = mount()
  panel.update(nina)
  // Looks at the field and everything around it, since it is the field's root that gets hidden.
  const shown = () => !field('Delete remembered chat after').closest('[hidden]')
  expect(shown()).toBe(true)
  choose('Conversation memory', 'false')
  expect(shown()).toBe(false)
})
