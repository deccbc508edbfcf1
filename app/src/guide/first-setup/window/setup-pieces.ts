import { allowUnless, element } from '../../../base/page-tools/window/index.ts'

/** A part of a step that can be done by itself. */
export function createBlock(title: string, help: string, ...children: Node[]): HTMLElement {
  return element(
    'section',
    { class: 'setupBlock' },
    element('h3', { text: title }),
    element('p', { class: 'help', text: help }),
    ...children,
  )
}

/** A tick by which the creator says that something reached them. It opens once there was something to notice. */
export function createConfirmation(
  label: string,
  confirm: (done: boolean) => void,
  waitsFor = 'Play the sample first.',
) {
  const box = element('input', { type: 'checkbox' })
  box.addEventListener('change', () => confirm(box.checked))
  function allow(allowed = true): void {
    allowUnless(box, allowed ? '' : waitsFor)
  }
  allow(false)

  return {
    root: element('label', { class: 'setupConfirm' }, box, element('span', { text: label })),
    allow,
    show(done: boolean) {
      if (box.checked !== done) box.checked = done
    },
  }
}
