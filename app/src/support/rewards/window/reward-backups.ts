/*
 * Writes the saved reward setups to a file for download, and reads such a file back for a look
 * before use. A chosen file is checked for size, read and parsed, and its setups are offered in a
 * select. Choosing one only passes it to `open`; nothing is saved here. The owner calls `draw`
 * when its list, draft or connection changes, and `forget` to drop the opened file.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createField,
  createStatusLine,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  parseRewardBackup,
  rewardBackupMaxBytes,
  rewardBackupName,
  tooLargeBackup,
  writeRewardBackup,
} from '../reward-backup.ts'
import { providerNames, type RewardMapping } from '../reward-records.ts'

const texts = {
  unread: 'Could not update native reward setup.',
  exported: 'Saved reward setups exported. No reward or action was triggered.',
} as const

/**
 * Counts the wording only, not the platform before it: of 75 characters the first 60 show, with no
 * mark for the cut.
 */
const LONGEST_CHOICE = 60

export interface RewardBackupsOptions {
  /** What a backup would hold now. */
  setups(): readonly RewardMapping[]
  /** One of a file's setups is to be looked at. */
  open(setup: RewardMapping): void
}

/** Keeps reward setups in a file, and looks through such a file before anything of it is used. */
export class RewardBackups {
  readonly actions: HTMLElement
  /** What the opened file holds. */
  readonly review: HTMLElement
  readonly status = createStatusLine()
  readonly #options: RewardBackupsOptions
  readonly #file = element('input', {
    type: 'file',
    accept: '.json,application/json',
    hidden: true,
    onchange: () => void this.#readFile(),
  })
  readonly #openFile = createButton('Open a backup…', 'secondary', () => this.#file.click())
  readonly #export = createButton('Export all', 'secondary', () => this.#exportAll(), { 'data-action': 'export' })
  readonly #fileName = element('p', { dir: 'auto' })
  readonly #choice = element('select')
  readonly #use = createButton('', 'secondary', () => this.#openChosen(), { 'data-action': 'import-draft' })
  /**
   * The setups of the opened file, in the order of the select's options: an option's value is its
   * index here.
   */
  #found: readonly RewardMapping[] = []
  /** Rises with each file, so that an earlier one that is read late is dropped. */
  #opened = 0

  constructor(options: RewardBackupsOptions) {
    this.#options = options
    this.actions = element('div', { class: 'actions' }, this.#export, this.#openFile, this.#file)
    const choice = createField('Setup', this.#choice)
    this.review = element('div', { class: 'rewardReview', hidden: true }, this.#fileName, choice, this.#use)
  }

  /** `begun`: the draft in the form would be replaced. */
  draw(connected: boolean, begun: boolean): void {
    setText(this.#use, begun ? 'Replace current draft with selected setup' : 'Use selected setup')
    setFlag(this.#openFile, 'disabled', !connected)
    setFlag(this.#use, 'disabled', !connected)
    // The setups are looked up only when this runs, so the button follows a changed list at the
    // next `draw`.
    setFlag(this.#export, 'disabled', !connected || this.#options.setups().length === 0)
  }

  forget(): void {
    // Also drops a file that is still being read: its number is no longer the latest when the text
    // arrives.
    this.#opened += 1
    this.#found = []
    show(this.review, false)
  }

  #exportAll(): void {
    const setups = this.#options.setups()
    if (setups.length === 0) return
    const address = URL.createObjectURL(new Blob([writeRewardBackup(setups, new Date())], { type: 'application/json' }))
    element('a', { href: address, download: rewardBackupName }).click()
    // The address is given up a second later, not at once, so that the download can start from it;
    // unreleased, it would keep the data in memory.
    setTimeout(() => URL.revokeObjectURL(address), 1000)
    this.status.say(texts.exported, 'good')
  }

  async #readFile(): Promise<void> {
    const [chosen] = this.#file.files ?? []
    // Without a chosen file nothing is forgotten, and an earlier review stays open.
    if (!chosen) return
    this.forget()
    // Taken after `forget`, which raises the number; taken before, it would make this very file
    // look outdated.
    const mine = this.#opened
    try {
      // Checked before reading, so an oversized file isn't loaded into memory. The error goes to
      // the `catch` below like one from parsing.
      if (chosen.size > rewardBackupMaxBytes) throw new Error(tooLargeBackup)
      const source = await chosen.text()
      if (mine !== this.#opened) return
      this.#found = parseRewardBackup(source)
    } catch (error) {
      if (mine === this.#opened) this.status.say(friendlyBridgeError(error, texts.unread), 'bad')
      return
    } finally {
      // The same file can be chosen again.
      this.#file.value = ''
    }
    // Reached only when the file was parsed and is still the latest one.
    this.#showFound(chosen.name)
  }

  #showFound(fileName: string): void {
    setText(this.#fileName, `Reviewing: ${fileName}`)
    const entries = this.#found.map(({ provider, text }, index) => {
      const words = `${providerNames[provider]} · ${text.slice(0, LONGEST_CHOICE)}`
      return element('option', { value: String(index), text: words })
    })
    this.#choice.replaceChildren(...entries)
    show(this.review, true)
    const found = `${this.#found.length} setup(s) ready to review.`
    this.status.say(`${found} Your current draft and saved setups have not changed.`, 'info')
  }

  #openChosen(): void {
    // With no setups found the select's value is empty, which gives index 0 of an empty list, so
    // nothing opens.
    const setup = this.#found[Number(this.#choice.value)]
    if (setup) this.#options.open(setup)
  }
}
