/*
 * Builds the card in which the creator enters address, port and password for OBS Studio. Saving
 * first stores the connection, then tests it, and reports the test's outcome without undoing the
 * save. The owner learns of the new connection through `saved`, and `show` fills the form from
 * stored settings, of which the password is never a part.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createCard,
  createChoiceField,
  createNumberField,
  createSettingsForm,
  createTextField,
  element,
  setAttribute,
} from '../../../base/page-tools/window/index.ts'
import type { ObsConnection, streamingSoftwareBridge } from '../bridge.ts'

/**
 * Both choices mean this computer, so the card offers no way to enter another machine.
 */
const hosts = ['127.0.0.1', 'localhost'].map((value) => ({ value, label: value }))
const USUAL_PORT = 4455

export interface ObsCardOptions {
  bridge: Pick<BridgeOf<typeof streamingSoftwareBridge>, 'saveObsSettings' | 'testObs'>
  /** The connection was saved, whether OBS answers or not. */
  saved(connection: ObsConnection): void
}

export interface ObsCard {
  readonly root: HTMLElement
  show(connection: ObsConnection): void
}

/** How the assistant reaches OBS Studio. */
export function createObsCard({ bridge, saved }: ObsCardOptions): ObsCard {
  const password = createTextField('Password', {
    type: 'password',
    autocomplete: 'off',
    help: 'It stands in OBS behind “Show Connect Info”.',
  })
  const fields = {
    host: createChoiceField('This computer’s address', hosts),
    port: createNumberField('Port', { least: 1, most: 65_535, lenient: true }),
    password,
  }
  const form = createSettingsForm({
    fields,
    button: { label: 'Save and test', kind: 'primary' },
    texts: { saving: 'Saving and testing OBS…', saved: '', notSaved: 'OBS connection failed.' },
    // The order matters: the test needs the connection that was just stored. If storing fails, the
    // error leaves here at once, and neither the test nor `saved` runs.
    async save(settings) {
      // The answer tells whether a password is stored, not which one.
      const connection = await bridge.saveObsSettings(settings)
      // From here on it is saved, so a failure only says what OBS answers.
      await bridge.testObs().then(
        ({ version }) => form.say(`✓ OBS ${version} is connected securely on this computer.`, 'good'),
        (error) => form.say(friendlyBridgeError(error, 'OBS connection failed.'), 'bad'),
      )
      // Reached after a failed test, too, because the second handler above turns the refusal into
      // words on the form.
      take(connection)
      saved(connection)
      return valuesOf(connection)
    },
  })

  const valuesOf = ({ host, port }: ObsConnection) => ({
    host: host || '127.0.0.1',
    port: port || USUAL_PORT,
    password: '',
  })

  // As the field itself stays empty, the placeholder is what shows whether a password is stored.
  function take({ passwordSaved }: ObsConnection): void {
    const hint = passwordSaved ? 'Password saved securely · leave blank to keep it' : 'Enter the OBS WebSocket password'
    setAttribute(password.control, 'placeholder', hint)
  }

  return {
    root: createCard(
      {
        id: 'obsCard',
        title: 'OBS Studio',
        help: 'Switch scenes and save replays from here. In OBS, open Tools, then WebSocket Server Settings, and enable the server.',
        findBy: 'WebSocket, scenes, replay buffer, streaming software',
      },
      element('div', { class: 'fieldRow' }, fields.host.root, fields.port.root),
      password.root,
      form.foot,
    ),
    show(connection) {
      take(connection)
      form.update({ creator: '', settings: valuesOf(connection) })
    },
  }
}
