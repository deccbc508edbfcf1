/*
 * Builds the card on which the creator chooses how the fundraiser looks, with a sample of the
 * charity card and a private preview of the project. The fields are tied to the open layout by
 * `createCharityForm`. `update` reads that layout afresh and fits the help, the labels and the
 * offered fields to the kind of goal. It has to run before the card is of use, since the artwork
 * choices and the label of the design button are set only there.
 */
import {
  createButton,
  createCard,
  createChoiceField,
  createOfferedField,
  createTextField,
  createToggleField,
  element,
  optionsOf,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { showsWidget } from '../../../stream/overlay-projects/present-widgets.ts'
import type { StudioCard, StudioTools } from '../../../stream/overlay-studio/window/index.ts'
import { createPrivatePreview, createWidgetSample } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { ownDesignWords } from '../../../stream/scene-library/library-designs.ts'
import { type CharityGoal, isExtraLife } from '../../fundraiser/charity-goal.ts'
import { type CharityProgress, STREAM_CHARITY } from '../charity-progress.ts'
import { openGoal } from '../charity-settings.ts'
import { createCharityForm } from './charity-form.ts'

const branding = {
  extraLife: 'The Extra Life logo is included automatically. Add optional campaign artwork below.',
  other:
    'Choose your charity’s logo or fundraiser artwork below. Extra Life branding is not used for this fundraiser. Import original artwork in Media; its proportions are preserved.',
} as const

const texts = {
  on: 'Private Charity preview using the saved project and orientation. Nothing is sent to your broadcast.',
  off: 'The goal is off. Turn on Show Charity to display it in this project.',
  own: 'Private preview. Not shown on stream.',
  sample: 'Private preview with a sample total. Not shown on stream.',
} as const

/**
 * 625 of 1000 comes to 62.5 percent, so the sample has progress to show. `satisfies` makes the
 * compiler check the fields against `CharityProgress` without widening their types to it.
 */
const sampleTotal = {
  ...{ status: 'fresh', message: '', raised: 625, target: 1000, donationCount: 24, participantCount: 3 },
  ...{ hospitalName: 'Your hospital', teamName: 'Your team' },
} satisfies CharityProgress

/** How the Charity card looks in the open format, with a private preview of the project. */
export function createLookCard(
  { editing, shell }: StudioTools,
  { openDesign }: Pick<ProjectEditor, 'openDesign'>,
): StudioCard {
  // The goal is read at the press, not when the button is made, so the same button keeps working
  // after the kind of fundraiser has changed.
  const design = createButton('', 'secondary', () =>
    openDesign('charity', isExtraLife(openGoal(editing.layout)) ? 'extra-life' : undefined),
  )
  const help = element('p', { class: 'help' })
  const worn = element('p', { class: 'help' })
  const artwork = createOfferedField('Artwork')
  const fields = {
    layout: createChoiceField('Layout', [
      { value: 'progress', label: 'Progress: a bar with its number' },
      { value: 'campaign', label: 'Campaign: artwork and your words' },
      { value: 'team', label: 'Team: who is with you' },
      { value: 'hospital', label: 'Hospital: whom it is for' },
    ]),
    hospitalName: createTextField('Hospital name', {
      maxLength: 140,
      dir: 'auto',
      help: 'Left empty, the card names the one that Extra Life names.',
    }),
    message: createTextField('Message', { maxLength: 120, dir: 'auto' }),
    artworkId: artwork,
    showDonationLink: createToggleField('Show the donation link'),
    showQr: createToggleField('Show a QR code of the donation page'),
    showStats: createToggleField('Show donations and team'),
  } as const
  const drawFields = createCharityForm(editing, 'look', fields)
  // Kept so that `update` can disable this one option. The `!` relies on the value `hospital`
  // being in the list above.
  const hospital = fields.layout.control.querySelector<HTMLOptionElement>('[value="hospital"]')!
  const { overlayOrigin } = shell.settings
  const shown = element('p', { class: 'help' })
  // The preview takes in the paragraph itself, so `update` can change its words later without
  // building the preview anew.
  const preview = createPrivatePreview({ shell, editing }, () => [shown])
  const sample = createWidgetSample({ overlayOrigin, editing }, 'charity', 'Your fundraiser’s card')

  /** Until the creator looks at the stream itself, an automatic total is invented. */
  function drawSample(goal: CharityGoal): void {
    // With a manual goal no live total is passed and the creator's own figures stand; any other
    // goal gets the invented one. `charityEnabled` is forced on for the sample, so the card can be
    // judged while it is off in the project.
    const isOwn = goal.kind === 'manual'
    const live = isOwn ? {} : { [STREAM_CHARITY]: sampleTotal }
    sample.draw({ fields: { charityEnabled: true }, live, words: isOwn ? texts.own : texts.sample })
  }

  function offerArtwork(): void {
    // Assets can be videos as well: `image/png` passes here, `video/mp4` does not.
    const pictures = editing.assets.filter(({ mimeType }) => mimeType.startsWith('image/'))
    // The added first entry gives the creator a way to take a chosen artwork off again.
    const entries = optionsOf([{ id: '', name: 'No artwork' }, ...pictures])
    artwork.offer(entries, 'Artwork unavailable on this computer')
  }

  return {
    root: createCard(
      {
        id: 'charityLook',
        title: 'How it looks',
      },
      sample.root,
      help,
      element('div', { class: 'fieldRow' }, fields.layout.root, artwork.root),
      fields.hospitalName.root,
      fields.message.root,
      fields.showDonationLink.root,
      fields.showQr.root,
      fields.showStats.root,
      worn,
      element('div', { class: 'actions' }, preview.button, design),
      preview.root,
    ),
    update() {
      // The choices come before the fields are drawn, so that the saved artwork has an entry to be
      // selected.
      offerArtwork()
      drawFields()
      const goal = openGoal(editing.layout)
      drawSample(goal)
      setText(help, isExtraLife(goal) ? branding.extraLife : branding.other)
      setText(shown, showsWidget(editing.layout, 'charity') ? texts.on : texts.off)
      setText(worn, ownDesignWords(editing.layout, 'charity'))
      setText(design, isExtraLife(goal) ? 'Extra Life designs' : 'Choose fundraiser design')
      // Disabling an option does not deselect it, so a layout saved as `hospital` stays chosen
      // after the goal has moved away from Extra Life.
      hospital.disabled = !isExtraLife(goal)
      // Follows the saved layout, not the kind of goal. Where `display` is missing the comparison
      // is false and the field stays hidden.
      show(fields.hospitalName.root, goal.display?.layout === 'hospital')
      // Only Extra Life says which page surely belongs to the campaign.
      show(fields.showQr.root, isExtraLife(goal))
      show(fields.showStats.root, isExtraLife(goal))
    },
  }
}
