import { friendlyBridgeError } from '../../core/bridge-error.ts'
import type { Profile } from '../../core/service-contract.ts'
import {
  createButton,
  createCard,
  createField,
  createSelect,
  createStatusLine,
  element,
  setAttribute,
  setFlag,
  setValue,
  show,
} from '../../page-tools/window/index.ts'
import type { ChatReaderSettings } from '../bridge.ts'
import { chatReaderSettingsFromProfile } from '../chat-reader-settings.ts'

const CONNECT = 'Connect this computer to a creator to change chat reader settings.'
const RECONNECT = 'Reconnect to the QIV service to change chat reader settings.'
const SECONDS = 'Choose a whole number from 1 to 60 seconds between messages.'
const NOT_SAVED = 'Could not save. Your previous chat reader settings are unchanged.'

export interface ReaderSettingsStanding {
  /** The creator whose settings are shown; empty while the computer isn't paired. */
  creator: string
  online: boolean
  profile: Partial<Profile>
}

export interface ChatReaderSettingsPanel {
  readonly root: HTMLElement
  update(standing: ReaderSettingsStanding): void
}

/** What the reader reads aloud and remembers. A draft stays while snapshots arrive. */
export function createChatReaderSettings(
  save: (settings: ChatReaderSettings, creator: string) => Promise<unknown>,
): ChatReaderSettingsPanel {
  const choose = (...choices: [value: string, label: string][]) =>
    createSelect(
      choices.map(([value, label]) => ({ value, label })),
      renderControls,
    )
  const access = choose(['false', 'Off'], ['true', 'Read chat aloud'])
  const scope = choose(['true', 'All safe messages'], ['false', 'Questions and mentions only'])
  const seconds = element('input', { type: 'number', min: '1', max: '60', step: '1' })
  const memory = choose(['false', 'Do not remember chat'], ['true', 'Remember for a set time'])
  const retention = choose(['1', '1 day'], ['7', '7 days'], ['30', '30 days'], ['90', '90 days'])
  const retentionField = createField('Delete remembered chat after', retention)
  const button = createButton('Save chat reader settings', 'secondary', () => void saveSettings())
  const line = createStatusLine('chatReaderSettingsStatus')

  let creator = ''
  let online = false
  let busy = false
  /** The settings last taken or saved, as text; the controls hold a draft when they differ from it. */
  let saved = ''

  function read(): ChatReaderSettings {
    return {
      chatReaderEnabled: access.value === 'true',
      readAllChat: scope.value === 'true',
      rememberChat: memory.value === 'true',
      chatRetentionDays: Number(retention.value) as ChatReaderSettings['chatRetentionDays'],
      chatCooldownSeconds: Number(seconds.value),
    }
  }

  function write(settings: ChatReaderSettings): void {
    setValue(access, String(settings.chatReaderEnabled))
    setValue(scope, String(settings.readAllChat))
    setValue(memory, String(settings.rememberChat))
    setValue(retention, String(settings.chatRetentionDays))
    setValue(seconds, String(settings.chatCooldownSeconds))
  }

  /** Why nothing can be changed now. */
  function obstacle(): string {
    if (!creator) return CONNECT
    return online ? '' : RECONNECT
  }

  function renderControls(): void {
    const reason = obstacle()
    for (const control of [access, scope, seconds, memory, retention, button]) {
      setFlag(control, 'disabled', busy || reason !== '')
    }
    setAttribute(button, 'title', (busy ? 'Saving…' : reason) || undefined)
    show(retentionField, memory.value === 'true')
  }

  async function saveSettings(): Promise<void> {
    const owner = creator
    if (obstacle()) return
    const settings = read()
    if (!seconds.checkValidity() || !seconds.value) {
      line.say(SECONDS, 'bad')
      seconds.focus()
      return
    }
    busy = true
    renderControls()
    line.say('Saving chat reader settings…')
    const outcome = await save(settings, owner).then(
      () => undefined,
      (error: unknown) => friendlyBridgeError(error, NOT_SAVED),
    )
    busy = false
    if (creator === owner) tell(settings, outcome)
    renderControls()
  }

  function tell(settings: ChatReaderSettings, failure: string | undefined): void {
    if (failure) {
      line.say(failure, 'bad')
      return
    }
    saved = JSON.stringify(settings)
    const aloud = 'Saved. Chat is read aloud while Dazivo Dirududov is on.'
    line.say(settings.chatReaderEnabled ? aloud : 'Saved. Chat is not read aloud.', 'good')
  }

  function takeSettings(profile: Partial<Profile>): void {
    const settings = chatReaderSettingsFromProfile(profile)
    const next = JSON.stringify(settings)
    if (next === saved) return
    if (!saved || JSON.stringify(read()) === saved) write(settings)
    saved = next
  }

  return {
    root: createCard(
      { id: 'chatReaderSettings', title: 'Chat reader' },
      element(
        'div',
        { class: 'fieldRow', 'data-needs-pairing': '' },
        createField('Chat access', access),
        createField('What to read', scope),
        createField('Seconds between messages', seconds),
        createField('Conversation memory', memory),
        retentionField,
      ),
      button,
      line.root,
    ),
    update(standing) {
      if (standing.creator !== creator) {
        creator = standing.creator
        saved = ''
        line.say('')
      }
      online = standing.online
      takeSettings(standing.profile)
      const reason = obstacle()
      const said = line.root.textContent
      if (!busy && (reason || said === CONNECT || said === RECONNECT)) line.say(reason)
      renderControls()
    },
  }
}
