import {
  createChoiceField,
  createColourField,
  createNumberField,
  createTextField,
  createToggleField,
  type SettingsField,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { createEditingForm } from '../../../stream/overlay-projects/window/index.ts'
import { bannerLengths, normalizeSponsorBanner, type SponsorBanner, turnBounds } from '../sponsor-banner.ts'
import {
  LONGEST_REPLY,
  LONGEST_SCRIPT,
  noGoalAmount,
  normalizeSponsorCommand,
  normalizeSponsorDetails,
  parseSponsorGoalAmount,
  reminderMinutes,
  type SponsorChat,
  type SponsorDetails,
  type SponsorGoal,
  sponsorCommandProblem,
} from '../sponsor-details.ts'
import { type SponsorEdit, withSponsor } from '../sponsor-edits.ts'

export interface SponsorForm {
  readonly fields: readonly SettingsField<never>[]
  update(): void
}

/** The sponsor that is being edited. */
export type ChosenSponsor = () => OverlayStudioAsset | undefined

type Fields<Settings> = { [Key in keyof Settings]: SettingsField<Settings[Key]> }

interface Part<Settings> {
  fields: Fields<Settings>
  read(sponsor: OverlayStudioAsset | undefined): Settings
  write(edits: Partial<Settings>): SponsorEdit
}

function createPart<Settings extends object>(
  editing: Editing,
  chosen: ChosenSponsor,
  { fields, read, write }: Part<Settings>,
): SponsorForm {
  const update = createEditingForm<Settings>(editing, {
    fields,
    read: () => read(chosen()),
    edit(edits, gesture) {
      const sponsor = chosen()
      if (sponsor) editing.changeAll((config) => withSponsor(config, sponsor.id, write(edits)), undefined, gesture)
    },
    isOpen: () => chosen() !== undefined,
  })
  return { fields: Object.values(fields) as SettingsField<never>[], update }
}

const detailsOf = (sponsor: OverlayStudioAsset | undefined) => normalizeSponsorDetails(sponsor?.sponsorDetails)
const text = (label: string, maxLength: number, help?: string) =>
  createTextField(label, { maxLength, dir: 'auto', ...(help && { help }) })

type Campaign = Pick<SponsorDetails, 'campaignStart' | 'campaignEnd'>

export function createBannerForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  return createPart<SponsorBanner>(editing, chosen, {
    fields: {
      name: text('Sponsor name', bannerLengths.name),
      composed: createToggleField('Add these words to the artwork', {
        help: 'Off, your artwork is shown as it is.',
      }),
      offer: text('Offer', bannerLengths.offer),
      code: text('Discount code', bannerLengths.code),
      website: text('Website', bannerLengths.website),
      durationSeconds: createNumberField('Seconds on screen in each turn', turnBounds),
      accent: createColourField('Colour'),
      style: createChoiceField('Look', [
        { value: 'spotlight', label: 'Spotlight' },
        { value: 'clean', label: 'Clean' },
        { value: 'neon', label: 'Neon' },
      ]),
      portraitLayout: createChoiceField('In portrait', [
        { value: 'compact', label: 'Compact, with the code below' },
        { value: 'wide', label: 'Wide, in one row' },
      ]),
      motion: createToggleField('A short shine when it appears'),
    },
    read: (sponsor) => normalizeSponsorBanner(sponsor?.sponsorBanner),
    write: (banner) => ({ banner }),
  })
}

export function createCampaignForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  return createPart<Campaign>(editing, chosen, {
    fields: {
      campaignStart: createTextField('First day of the campaign', { type: 'date' }),
      campaignEnd: createTextField('Last day of the campaign', { type: 'date' }),
    },
    read: detailsOf,
    write: (details) => ({ details }),
  })
}

/** What is typed is an amount in the goal's own unit. */
function createTargetField(goal: () => SponsorGoal): SettingsField<number> {
  const field = createTextField('Target', { inputMode: 'decimal', placeholder: '500', maxLength: 14 })
  const parsed = () => (field.read().trim() ? parseSponsorGoalAmount(goal(), field.read()) : 0)
  return {
    ...field,
    read: () => parsed() ?? 0,
    write: (target) => field.write(target ? String(goal().unit === 'money' ? target / 100 : target) : ''),
    fault: () => (parsed() === undefined ? noGoalAmount(goal(), 500) : undefined),
  }
}

export function createGoalForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  const goal = () => detailsOf(chosen()).goal
  return createPart<SponsorGoal>(editing, chosen, {
    fields: {
      enabled: createToggleField('Show a goal with this sponsor'),
      name: text('Goal', 48),
      reward: text('What you do when it is reached', 80),
      target: createTargetField(goal),
      unit: createChoiceField('Counts', [
        { value: 'money', label: 'Money' },
        { value: 'orders', label: 'Orders' },
      ]),
      currency: createChoiceField('Currency', [
        { value: '$', label: '$' },
        { value: '€', label: '€' },
        { value: '£', label: '£' },
      ]),
      showLandscape: createToggleField('In landscape'),
      showPortrait: createToggleField('In portrait'),
      style: createChoiceField('Look', [
        { value: 'card', label: 'Card' },
        { value: 'slim', label: 'Slim' },
        { value: 'theme', label: 'Like your project' },
      ]),
    },
    read: (sponsor) => detailsOf(sponsor).goal,
    // Dollars are no orders: the goal waits for a target of the new kind.
    write: (edits) => ({ goal: edits.unit ? { ...edits, target: 0 } : edits }),
  })
}

export function createChatForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  const command = text('Command', 25, 'Viewers type it after "!", such as !tea.')
  function others(): string[] {
    const sponsors = editing.assets.filter(({ id, sponsor }) => sponsor && id !== chosen()?.id)
    return sponsors.map((sponsor) => detailsOf(sponsor).chat.command)
  }
  return createPart<SponsorChat>(editing, chosen, {
    fields: {
      command: {
        ...command,
        read: () => normalizeSponsorCommand(command.read()),
        fault: () => sponsorCommandProblem(normalizeSponsorCommand(command.read()), others()) || undefined,
      },
      reply: text('Reply', LONGEST_REPLY, 'Left empty, it tells the name, the offer and the code.'),
      timed: createToggleField('Also post it while you are live'),
      everyMinutes: createChoiceField(
        'Every',
        reminderMinutes.map((value) => ({ value, label: `${value} minutes` })),
      ),
      readReminder: createToggleField('Remind me to read something aloud', { help: 'Only you see the reminder.' }),
      script: text('What you read', LONGEST_SCRIPT),
      readWhen: createChoiceField('When', [
        { value: 'once20', label: 'Once, 20 minutes into the stream' },
        { value: 'hourly', label: 'Every hour' },
        { value: 'manual', label: 'Never by itself' },
      ]),
    },
    read: (sponsor) => detailsOf(sponsor).chat,
    // Without a command there is nothing to post.
    write: (chat) => ({ chat: chat.command === '' ? { ...chat, timed: false } : chat }),
  })
}
