/*
 * Builds a radio group for choosing the style of a text, with a painted sample beside each name.
 * The samples take their paint from the same text and paint functions as the scenes do. The group
 * is wrapped as a single settings field, so a form can read, write and enable it like any other.
 */
import { element, type SettingsField, setFlag } from '../../../../base/page-tools/window/index.ts'
import { createSceneKitText, type SceneTextStyleId, sceneTextStyles } from '../../../scenes/scene-text.ts'
import { sceneTextPaint } from '../../../scenes/scene-text-paint.ts'

const names: Readonly<Record<SceneTextStyleId, string>> = {
  frosty: 'Frosty',
  candy: 'Candy',
  golden: 'Golden',
  evergreen: 'Evergreen',
  bold: 'Bold',
  custom: 'Your own',
}

/**
 * Sets the same letters twice, the back first and the face after it. They are hidden from screen
 * readers, as the name beside them already says the choice.
 */
function createSample(id: SceneTextStyleId): HTMLElement {
  const { font, face, back } = sceneTextPaint(createSceneKitText(id))
  const layer = (paint: Record<string, string>) => {
    const letters = element('span', { text: 'Aa' })
    // `setProperty` needs names as CSS writes them. Where both set the same property, `paint` wins
    // over `font`.
    for (const [name, value] of Object.entries({ ...font, ...paint })) letters.style.setProperty(name, value)
    return letters
  }
  return element('span', { class: 'sceneKitSample', 'aria-hidden': 'true' }, layer(back), layer(face))
}

/** The looks that words can start from, each as it is painted on stream. */
export function createTextStyleField(): SettingsField<SceneTextStyleId> {
  // The shared `name` lets the browser keep at most one of them checked.
  const inputs = sceneTextStyles.map(({ id: value }) =>
    element('input', { type: 'radio', name: 'sceneTextStyle', value }),
  )
  const choices = inputs.map((input) => {
    const id = input.value as SceneTextStyleId
    return element('label', { class: 'textStyle' }, input, createSample(id), element('span', { text: names[id] }))
  })
  return {
    root: element('div', { class: 'textStyles', role: 'radiogroup', 'aria-label': 'Look of the letters' }, ...choices),
    control: inputs[0]!,
    // With none checked, the answer is `custom`.
    read: () => (inputs.find(({ checked }) => checked)?.value ?? 'custom') as SceneTextStyleId,
    write(value) {
      for (const input of inputs) input.checked = input.value === value
    },
    // Goes over all inputs, since `control` is only the first of them.
    enable(enabled) {
      for (const input of inputs) setFlag(input, 'disabled', !enabled)
    },
  }
}
