import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createCard,
  createEmptyState,
  createField,
  createSegmentsField,
  createSettingsForm,
  createStatusLine,
  createToggleField,
  element,
  replaceKeyedChildren,
  type SettingsField,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  automationRecipes,
  parseRewardBackup,
  rewardBackupMaxBytes,
  rewardBackupName,
  rewardWordingMax,
  tooLargeBackup,
  wordingProblem,
  writeRewardBackup,
} from '../reward-backup.ts'
import { providerNames, type RewardCatalog, type RewardMapping, rewardKey, rewardProviders } from '../reward-records.ts'
import type { RewardsBridge } from './reward-book.ts'
import { createRewardChoiceField } from './reward-choice-field.ts'
import { createRewardSetupButton } from './reward-setup-button.ts'

const texts = {
  unpaired: 'Connect this computer to prepare native rewards.',
  saved: 'Saved. No reward or action was triggered.',
  notSaved: 'Could not update native reward setup.',
  standing: () => 'Choose a platform reward and add your text, or edit a saved setup.',
  noRewards: 'Load rewards for the selected platform. Kick discovery is still in development.',
  previewed: 'Private wording preview only. Nothing was sent or spoken.',
  recipe: 'Recipe added to your draft. Personalize the wording before saving. Nothing was sent or spoken.',
  exported: 'Saved reward setups exported. No reward or action was triggered.',
  opened:
    'Imported setup opened as a paused draft. Verify the platform reward for your connected channel, then save when ready. Nothing was sent or spoken.',
  none: 'No saved reward setups yet',
  start: 'Choose a reward and add your alert or spoken text.',
} as const

const LONGEST_NAME = 80
const LONGEST_CHOICE = 60
const blank: RewardMapping = { provider: 'twitch', rewardId: '', action: 'alert', text: '', enabled: false }

export interface NativeRewardEditor {
  readonly card: HTMLElement
  /** An empty text while the computer isn't connected. */
  showCreator(creator: string): void
  /** Reads what the service and the platform have now. */
  load(): void
}

/** Line breaks count as spaces: an alert has one line, and a voice none. */
function createWordingField(): SettingsField<string> {
  const input = element('textarea', { rows: 3, maxLength: rewardWordingMax })
  const read = () => input.value.replace(/\s*[\r\n]+\s*/g, ' ').trim()
  return {
    root: createField('Wording', input),
    control: input,
    read,
    write(text) {
      input.value = text
    },
    enable: (enabled) => setFlag(input, 'disabled', !enabled),
    fault: () => wordingProblem(read()) || undefined,
  }
}

/** Prepares what a platform's reward shows or says, and keeps all of it in a file. Nothing here triggers a reward. */
export function createNativeRewardEditor(
  bridge: Pick<RewardsBridge, 'nativeRewardCatalog' | 'nativeRewards' | 'saveNativeReward' | 'openRewardSetup'>,
): NativeRewardEditor {
  let creator = ''
  let setups: readonly RewardMapping[] | undefined
  let imported: readonly RewardMapping[] = []
  let draft = blank
  /** Rises with each setup that is opened in the form. */
  let visit = 0
  /** Rises with each question whose older answers nobody waits for. */
  let catalogAsked = 0
  let setupsAsked = 0
  let filesOpened = 0
  const names = new Map<string, string>()

  const load = createButton('Load rewards', 'quiet', () => void loadCatalog())
  const openSetup = createRewardSetupButton('quiet', bridge.openRewardSetup, (words, state) => form.say(words, state))
  const reward = createRewardChoiceField(load, openSetup)
  const wording = createWordingField()
  const fields = {
    provider: createSegmentsField(
      'Platform',
      rewardProviders.map((value) => ({ value, label: providerNames[value] })),
    ),
    rewardId: reward,
    action: createSegmentsField<RewardMapping['action']>('What it does', [
      { value: 'alert', label: 'Show an alert' },
      { value: 'speech', label: 'Say it aloud' },
    ]),
    text: wording,
    enabled: createToggleField('Prepared', { help: 'Off keeps the setup paused.' }),
  }
  const preview = element('p', { class: 'rewardWording', hidden: true, dir: 'auto' })
  const form = createSettingsForm<RewardMapping>({
    fields,
    texts,
    button: { label: 'Save setup', kind: 'primary' },
    actions: [createButton('Preview wording', 'quiet', showWording)],
    async save(setup) {
      const asked = visit
      const kept = await bridge.saveNativeReward(setup)
      if (asked === visit) draft = kept
      setupsAsked += 1
      setups = [...(setups ?? []).filter((known) => rewardKey(known) !== rewardKey(kept)), kept]
      render()
      return kept
    },
  })

  const recipe = element(
    'select',
    {},
    ...automationRecipes.map(({ id, name }) => element('option', { value: id, text: name })),
  )
  const useRecipe = createButton('', 'secondary', takeRecipe, { 'data-action': 'recipe' })

  const saved = element('ul', { class: 'rows rewardSetups', 'aria-label': 'Saved reward setups' })
  const empty = createEmptyState(texts.none, texts.start)
  const status = createStatusLine()
  const file = element('input', { type: 'file', accept: '.json,application/json', hidden: true, onchange: readFile })
  const openFile = createButton('Open a backup…', 'secondary', () => file.click())
  const save = createButton('Export all', 'secondary', exportAll, { 'data-action': 'export' })
  const refresh = createButton('Refresh', 'quiet', () => void loadSetups())
  const fileName = element('p', { dir: 'auto' })
  const importChoice = element('select')
  const useImported = createButton('', 'secondary', takeImported, { 'data-action': 'import-draft' })
  const review = element(
    'div',
    { class: 'rewardReview', hidden: true },
    fileName,
    createField('Setup', importChoice),
    useImported,
  )

  const card = createCard(
    {
      title: 'Reward setups',
      help: 'Write down what your rewards shall show or say. QIV keeps these setups with your account and doesn’t play them yet: a redemption plays its alert above.',
      findBy: 'native rewards, reward backup, export rewards, import rewards, recipes',
    },
    element(
      'div',
      { class: 'rewardSetupColumns' },
      element(
        'div',
        { class: 'alertFields' },
        fields.provider.root,
        reward.root,
        fields.action.root,
        wording.root,
        element('div', { class: 'rewardRecipe' }, createField('Start from a recipe', recipe), useRecipe),
        fields.enabled.root,
        preview,
        form.foot,
      ),
      element(
        'div',
        { class: 'alertFields' },
        element('header', { class: 'cardHead' }, element('h4', { text: 'Saved reward setups' }), refresh),
        empty,
        saved,
        element('div', { class: 'actions' }, save, openFile, file),
        review,
        status.root,
      ),
    ),
  )
  fields.provider.root.addEventListener('change', () => void loadCatalog())
  card.addEventListener('input', label)
  card.addEventListener('change', label)

  function label(): void {
    const worded = wording.read() !== ''
    setText(useRecipe, worded ? 'Replace draft wording' : 'Use this wording')
    const begun = worded || reward.read() !== ''
    setText(useImported, begun ? 'Replace current draft with selected setup' : 'Use selected setup')
  }

  function showWording(): void {
    const problem = wordingProblem(wording.read())
    show(preview, !problem)
    if (problem) {
      form.say(problem, 'bad')
      return
    }
    setText(preview, `${fields.action.read() === 'alert' ? 'Alert preview' : 'Speech wording'}: ${wording.read()}`)
    form.say(texts.previewed)
  }

  function edit(setup: RewardMapping): void {
    const elsewhere = setup.provider !== fields.provider.read()
    visit += 1
    draft = setup
    show(preview, false)
    render()
    if (elsewhere) void loadCatalog()
  }

  /** As if it had been typed: the form learns of it. */
  function write<Value>(field: SettingsField<Value>, value: Value): void {
    field.write(value)
    field.root.dispatchEvent(new Event('change', { bubbles: true }))
  }

  function takeRecipe(): void {
    const chosen = automationRecipes.find(({ id }) => id === recipe.value)
    if (!chosen) return
    write(fields.action, chosen.action)
    write(wording, chosen.text)
    show(preview, false)
    form.say(texts.recipe)
    wording.control.focus()
  }

  function takeImported(): void {
    const setup = imported[Number(importChoice.value)]
    if (!setup) return
    edit(setup)
    form.say(texts.opened, 'waiting')
    reward.control.focus()
  }

  function exportAll(): void {
    if (!setups?.length) return
    const address = URL.createObjectURL(new Blob([writeRewardBackup(setups, new Date())], { type: 'application/json' }))
    element('a', { href: address, download: rewardBackupName }).click()
    setTimeout(() => URL.revokeObjectURL(address), 1000)
    status.say(texts.exported, 'good')
  }

  function forgetFile(): void {
    filesOpened += 1
    imported = []
    show(review, false)
  }

  async function readFile(): Promise<void> {
    const [chosen] = file.files ?? []
    if (!chosen) return
    forgetFile()
    const mine = filesOpened
    try {
      if (chosen.size > rewardBackupMaxBytes) throw new Error(tooLargeBackup)
      const source = await chosen.text()
      if (mine !== filesOpened) return
      imported = parseRewardBackup(source)
    } catch (error) {
      if (mine === filesOpened) status.say(friendlyBridgeError(error, texts.notSaved), 'bad')
      return
    } finally {
      // The same file can be chosen again.
      file.value = ''
    }
    setText(fileName, `Reviewing: ${chosen.name}`)
    const entries = imported.map(({ provider, text }, index) =>
      element('option', {
        value: String(index),
        text: `${providerNames[provider]} · ${text.slice(0, LONGEST_CHOICE)}`,
      }),
    )
    importChoice.replaceChildren(...entries)
    show(review, true)
    status.say(
      `${imported.length} setup(s) ready to review. Your current draft and saved setups have not changed.`,
      'info',
    )
  }

  function offer(catalog: RewardCatalog | undefined): void {
    reward.offer(catalog)
    const asks = catalog?.state === 'missing_permission' || catalog?.state === 'not_connected'
    show(openSetup, asks && catalog?.provider === 'twitch')
  }

  async function loadCatalog(): Promise<void> {
    const provider = fields.provider.read()
    catalogAsked += 1
    const mine = catalogAsked
    offer(undefined)
    if (!creator || !provider) return
    try {
      const catalog = await bridge.nativeRewardCatalog(provider)
      if (mine !== catalogAsked) return
      for (const { id, title } of catalog.rewards) names.set(rewardKey({ provider, rewardId: id }), title)
      offer(catalog)
      render()
    } catch (error) {
      if (mine !== catalogAsked) return
      const detail = friendlyBridgeError(error, texts.noRewards)
      offer({ provider, state: 'unavailable', detail, rewards: [], liveExecutionEnabled: false })
    }
  }

  async function loadSetups(): Promise<void> {
    setupsAsked += 1
    const mine = setupsAsked
    if (!creator) return
    try {
      const answer = await bridge.nativeRewards()
      if (mine !== setupsAsked) return
      setups = answer
      status.say('')
      render()
    } catch (error) {
      if (mine === setupsAsked) status.say(friendlyBridgeError(error, texts.notSaved), 'bad')
    }
  }

  function nameOf(setup: RewardMapping): string {
    const { text } = setup
    return names.get(rewardKey(setup)) ?? (text.length > LONGEST_NAME ? `${text.slice(0, LONGEST_NAME)}…` : text)
  }

  function createRow(setup: RewardMapping): HTMLElement {
    const { provider, action, enabled } = setup
    const does = action === 'alert' ? 'Alert' : 'Speech'
    const name = nameOf(setup)
    return element(
      'li',
      { class: 'row' },
      element(
        'div',
        {},
        element('strong', { text: name, dir: 'auto' }),
        element('div', {
          class: 'caption',
          text: [providerNames[provider], does, enabled ? 'Prepared' : 'Paused'].join(' · '),
        }),
      ),
      createButton('Edit', 'secondary', () => edit(setup), { 'aria-label': `Edit the setup of ${name}` }),
    )
  }

  function render(): void {
    form.update({ creator, subject: String(visit), settings: draft })
    label()
    for (const control of [useRecipe, load, openFile, refresh, useImported]) setFlag(control, 'disabled', !creator)
    setFlag(save, 'disabled', !creator || !setups?.length)
    show(empty, setups?.length === 0)
    const rows = setups ?? []
    show(saved, rows.length > 0)
    replaceKeyedChildren(saved, rows, (setup) => JSON.stringify([setup, nameOf(setup)]), createRow)
  }

  offer(undefined)
  render()
  return {
    card,
    showCreator(next) {
      if (next === creator) return
      creator = next
      visit += 1
      catalogAsked += 1
      setupsAsked += 1
      draft = { ...blank, provider: fields.provider.read() || blank.provider }
      setups = undefined
      names.clear()
      forgetFile()
      show(preview, false)
      status.say('')
      offer(undefined)
      render()
    },
    load() {
      void loadSetups()
      void loadCatalog()
    },
  }
}
