/*
 * Builds the forms in which a creator edits one sponsor: its formats, banner, goal and chat
 * settings. Each form reads the chosen sponsor anew whenever it is asked, so the same fields serve
 * whichever sponsor is chosen. An edit goes through `editing.changeAll` as a change to the config,
 * and `update` brings the fields back in line with what is stored. `createPart` holds this round
 * trip for three of the forms; the formats form has its own, because it changes where a sponsor
 * appears rather than its settings.
 */
import {
  createButton,
  createChoiceField,
  createColourField,
  createFadingLine,
  createNumberField,
  createTextField,
  createToggleField,
  enter,
  type SettingsField,
  type SettingsFields,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OverlayStudioAsset } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { createEditingForm } from '../../../stream/overlay-projects/window/index.ts'
import { bannerLengths, bannerOf, normalizeSponsorBanner, type SponsorBanner, turnBounds } from '../sponsor-banner.ts'
import {
  LONGEST_REPLY,
  LONGEST_SCRIPT,
  noGoalAmount,
  normalizeSponsorCommand,
  normalizeSponsorDetails,
  parseSponsorGoalAmount,
  reminderMinutes,
  type SponsorChat,
  type SponsorGoal,
  sponsorCommandProblem,
  sponsorCommandReply,
} from '../sponsor-details.ts'
import { type SponsorEdit, withSponsor, withSponsorIn } from '../sponsor-edits.ts'
import { projectSponsors, sponsorIn } from '../sponsor-formats.ts'

/**
 * The fields hold values of different types, and `never` lets them share one list. It serves to
 * place them on a page, not to write values through it.
 */
export interface SponsorForm {
  readonly fields: readonly SettingsField<never>[]
  update(): void
}

/** The sponsor that is being edited. */
export type ChosenSponsor = () => OverlayStudioAsset | undefined

/**
 * Describes one group of settings: `read` takes it out of a sponsor, and `write` wraps changed
 * values into an edit of that sponsor. `read` has to cope with no sponsor, because `update` calls
 * it in that case too.
 */
interface Part<Settings> {
  fields: SettingsFields<Settings>
  read(sponsor: OverlayStudioAsset | undefined): Settings
  write(edits: Partial<Settings>): SponsorEdit
  /** The fields that mean nothing with these settings. */
  idle?(settings: Settings): readonly (keyof Settings)[]
  /** What to say once they have changed. */
  words?(settings: Settings): string
}

/**
 * Joins a group's fields to the editing form. The sponsor is looked up at the moment of the edit,
 * and without one the edit is dropped.
 */
function createPart<Settings extends object>(
  editing: Editing,
  chosen: ChosenSponsor,
  { fields, read, write, idle = () => [], words }: Part<Settings>,
): SponsorForm {
  const draw = createEditingForm<Settings>(editing, {
    fields,
    read: () => read(chosen()),
    edit(edits, gesture) {
      const sponsor = chosen()
      if (!sponsor) return
      // `words` gets the settings as they will be, the stored ones with the edits laid over them.
      const said = words?.({ ...read(sponsor), ...edits })
      editing.changeAll((config) => withSponsor(config, sponsor.id, write(edits)), said, gesture)
    },
    isOpen: () => chosen() !== undefined,
  })
  function update(): void {
    draw()
    // Judged by the stored settings after the redraw, and set for every field, so one that matters
    // again comes back. Hiding a field leaves its value as it is.
    const hidden = idle(read(chosen()))
    for (const key of Object.keys(fields) as (keyof Settings)[]) show(fields[key].root, !hidden.includes(key))
  }
  return { fields: Object.values(fields) as SettingsField<never>[], update }
}

/** In which formats of the open project the sponsor takes its turns. */
export function createFormatsForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  const fields = {
    landscape: createToggleField('Show this sponsor in Landscape'),
    portrait: createToggleField('Show this sponsor in Portrait'),
  }
  // Asks the open project, not the sponsor itself: the same sponsor may be in one project and not
  // in another.
  const isIn = (format: OverlayStudioCanvasFormat) => sponsorIn(editing.project, chosen()?.id ?? '', format)
  const update = createEditingForm<Record<OverlayStudioCanvasFormat, boolean>>(editing, {
    fields,
    read: () => ({ landscape: isIn('landscape'), portrait: isIn('portrait') }),
    edit(edits, gesture) {
      const sponsor = chosen()
      // One edit changes one format, the first in `canvasFormats` that it mentions. The test is
      // against `undefined` because `false` is an edit as well: it takes the sponsor out.
      const format = canvasFormats.find((one) => edits[one] !== undefined)
      if (!sponsor || !format) return
      const shown = edits[format] === true
      editing.changeAll((config) => withSponsorIn(config, sponsor, { format, shown }), undefined, gesture)
    },
  })
  return { fields: Object.values(fields) as SettingsField<never>[], update }
}

/**
 * Works without a sponsor too, so the forms can be read before one is chosen.
 */
export const detailsOf = (sponsor: OverlayStudioAsset | undefined) => normalizeSponsorDetails(sponsor?.sponsorDetails)
const text = (label: string, maxLength: number, help?: string) =>
  createTextField(label, { maxLength, dir: 'auto', ...(help && { help }) })

/** Logos with several colours may need the creator's own choice. */
function createAccentField(chosen: ChosenSponsor): SettingsField<string> {
  const field = createColourField('Accent color')
  const line = createFadingLine('sponsorColourStatus')
  const suggest = createButton('Suggest from the artwork', 'quiet', () => {
    const sponsor = chosen()
    if (!sponsor) return
    enter(field, sponsor.suggestedAccentColor)
    line.say(
      'Artwork color suggested. Adjust the accent if needed; logos with several colors may need a manual choice.',
    )
  })
  field.root.append(suggest, line.root)
  return {
    ...field,
    // The button is no part of the colour field's own control, so it has to be switched along with
    // it.
    enable(enabled) {
      field.enable(enabled)
      setFlag(suggest, 'disabled', !enabled)
    },
  }
}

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
      durationSeconds: createNumberField('Seconds on screen in each turn', {
        ...turnBounds,
        fault: 'Enter a whole number from 5 to 300 seconds. Your saved timing is unchanged.',
      }),
      accent: createAccentField(chosen),
      style: createChoiceField('Look', [
        { value: 'spotlight', label: 'Spotlight' },
        { value: 'clean', label: 'Clean' },
        { value: 'neon', label: 'Neon' },
      ]),
      portraitLayout: createChoiceField('In portrait', [
        { value: 'compact', label: 'Compact, with the code below' },
        { value: 'wide', label: 'Wide, in one row without the website' },
      ]),
      motion: createToggleField('A short shine when it appears'),
    },
    read: bannerOf,
    write: (banner) => ({ banner }),
    // With the words off, the artwork stands alone and these three have nothing to shape. Name,
    // offer, code and website stay, since the chat answer and the reading reminder draw on the
    // banner as well.
    idle: ({ composed }) => (composed ? [] : ['style', 'portraitLayout', 'motion']),
  })
}

/** What is typed is an amount in the goal's own unit. */
function createTargetField(goal: () => SponsorGoal): SettingsField<number> {
  // Text rather than a number field, because what is typed has to be parsed by the goal's unit.
  const field = createTextField('Goal amount', { inputMode: 'decimal', maxLength: 14 })
  // Three outcomes: an empty field is 0, a readable amount is its value, and anything else is
  // `undefined`. `read` turns the last into 0 as well, so only `fault` tells a mistake from an
  // empty field.
  const parsed = () => (field.read().trim() ? parseSponsorGoalAmount(goal(), field.read()) : 0)
  return {
    ...field,
    read: () => parsed() ?? 0,
    write(target) {
      const isMoney = goal().unit === 'money'
      setAttribute(field.control, 'placeholder', isMoney ? '500' : '50')
      // Money is stored in hundredths, so a target of 25000 shows as "250" and 1250 as "12.5";
      // orders are shown as they are. A target of 0 leaves the field empty, and the placeholder is
      // seen.
      field.write(target ? String(isMoney ? target / 100 : target) : '')
    },
    fault: () => (parsed() === undefined ? noGoalAmount(goal(), 500) : undefined),
  }
}

/**
 * The target field needs the goal's unit to read and write itself, so it gets a function that
 * looks up the stored goal each time instead of one fixed goal.
 */
export function createGoalForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  const goal = () => detailsOf(chosen()).goal
  return createPart<SponsorGoal>(editing, chosen, {
    fields: {
      enabled: createToggleField('Show a goal with this sponsor'),
      name: text('Goal name', 48),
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
      style: createChoiceField('Look', [
        { value: 'card', label: 'Card' },
        { value: 'slim', label: 'Slim' },
        { value: 'theme', label: 'Like your project' },
      ]),
      showLandscape: createToggleField('Show the goal in Landscape'),
      showPortrait: createToggleField('Show the goal in Portrait'),
    },
    read: (sponsor) => detailsOf(sponsor).goal,
    // Dollars are no orders: the goal waits for a target of the new kind.
    write: (edits) => ({ goal: edits.unit ? { ...edits, target: 0 } : edits }),
    idle({ enabled, ...others }) {
      // `enabled` was taken out of `others`, so the switch itself stays visible and the goal can
      // be turned on again.
      if (!enabled) return Object.keys(others) as (keyof SponsorGoal)[]
      return others.unit === 'money' ? [] : ['currency']
    },
  })
}

const COMMAND_HELP =
  'Viewers type it in chat to get this sponsor’s offer. Use a name you have not already made in Chat commands.'

export function createChatForm(editing: Editing, chosen: ChosenSponsor): SponsorForm {
  const command = text('Command', 25, COMMAND_HELP)
  // The note is there because the field was made with a help text; without one this finds nothing
  // and `tellProblem` has no place to write.
  const commandNote = command.root.querySelector('.help')!
  const reply = text('Reply', LONGEST_REPLY)
  /** What an empty reply stands for. */
  function usualReply(): string {
    const details = detailsOf(chosen())
    const banner = normalizeSponsorBanner(chosen()?.sponsorBanner)
    // The sponsor's own reply is blanked first, so what comes back is the standard answer made
    // from the banner.
    const words = sponsorCommandReply({ chat: { ...details.chat, reply: '' } }, banner)
    return words || 'Add a sponsor name and code in Basics, or write a reply.'
  }
  function others(): string[] {
    // The chosen sponsor is left out, or its own command would count as taken.
    const sponsors = projectSponsors(editing.assets, editing.project).filter(({ id }) => id !== chosen()?.id)
    return sponsors.map((sponsor) => detailsOf(sponsor).chat.command)
  }
  // Checks the normalized name, the same form that `read` hands on, so the warning concerns what
  // would be stored.
  const commandProblem = () => sponsorCommandProblem(normalizeSponsorCommand(command.read()), others())
  function tellProblem(): void {
    const why = commandProblem()
    setText(commandNote, why || COMMAND_HELP)
    setAttribute(command.control, 'aria-invalid', why ? 'true' : undefined)
  }
  // Tells the creator while typing, before anything is stored. `write` calls the same function,
  // since choosing another sponsor changes the field without any typing.
  command.root.addEventListener('input', tellProblem)
  const form = createPart<SponsorChat>(editing, chosen, {
    fields: {
      command: {
        ...command,
        read: () => normalizeSponsorCommand(command.read()),
        write(name) {
          command.write(name)
          tellProblem()
        },
        fault: () => commandProblem() || undefined,
      },
      reply,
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
    // One field can hide the next: clearing the command also stores `timed` as false, so both the
    // switch and its interval go. The script and its time depend only on the reminder, which needs
    // no command.
    idle: (chat) => [
      ...(chat.command ? [] : (['timed'] as const)),
      ...(chat.timed ? [] : (['everyMinutes'] as const)),
      ...(chat.readReminder ? [] : (['script', 'readWhen'] as const)),
    ],
  })
  return {
    ...form,
    update() {
      form.update()
      // The standard answer depends on the sponsor's name and code, which are edited in another
      // form, so it is worked out again at each update and not only after chat edits.
      setAttribute(reply.control, 'placeholder', usualReply())
    },
  }
}
