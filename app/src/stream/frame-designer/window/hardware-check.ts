/*
 * Opens a dialog that asks once for an assessment of the computer and writes it out as plain
 * lines. The dialog is shown first with a text about checking, and the answer or a fixed failure
 * sentence replaces that text. It removes itself from the page on closing, and an answer that
 * arrives later is dropped.
 */
import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { LocalAiAssessment, LocalAiCapacity } from '../../../voice/local-ai/computer-assessment.ts'

const texts = {
  title: 'Local design AI · computer check',
  help: 'Check this computer’s available resources. This does not install or start AI, change your design, or send hardware details to an online service.',
  checking: 'Checking memory, storage and graphics…',
  only: 'This check does not enable a model.',
  failed: 'Computer resources could not be checked. Your design is unchanged; manual editing remains available.',
  noGraphics: 'Graphics information unavailable. No GPU memory estimate was made.',
} as const

const capacityNames: Readonly<Record<LocalAiCapacity, string>> = {
  manual: 'Manual editing',
  'cpu-limited': 'Limited CPU capacity',
  'gpu-compact': 'Compact GPU capacity',
  'gpu-balanced': 'Balanced GPU capacity',
  'gpu-capable': 'Higher GPU capacity',
}

function amount(bytes: number | null): string {
  // Zero is a real amount and reads 0.0 GB. Null, negative and non-finite values read as
  // unavailable. For example, 1610612736 bytes divided by 1024 ** 3 gives 1.5 GB.
  const known = typeof bytes === 'number' && Number.isFinite(bytes) && bytes >= 0
  return known ? `${(bytes / 1024 ** 3).toFixed(1)} GB` : 'unavailable'
}

function linesOf({ resources, gpuIndex, gpuBudgetBytes }: LocalAiAssessment): string[] {
  const { logicalCpus, freeMemoryBytes, totalMemoryBytes, freeDiskBytes, gpus } = resources
  const graphics = gpus.map(({ name, freeBytes, totalBytes }) => {
    const memory = `${amount(freeBytes)} graphics memory available of ${amount(totalBytes)}`
    // The total decides: if it is null, the free amount isn't shown either, even when it is known.
    return `${name}: ${totalBytes === null ? 'graphics memory not measured' : memory}`
  })
  const budget = `Estimated maximum GPU memory budget: ${amount(gpuBudgetBytes)}. A compatible runtime and model still require validation.`
  return [
    `${logicalCpus} logical CPU threads`,
    `${amount(freeMemoryBytes)} RAM available of ${amount(totalMemoryBytes)}`,
    `${amount(freeDiskBytes)} storage available`,
    ...(graphics.length > 0 ? graphics : [texts.noGraphics]),
    ...(gpuIndex === null ? [] : [budget]),
  ]
}

/** Looks once what this computer could carry, and says it in plain lines. It ends by its button, by Escape or the signal. */
export function openLocalAiHardwareCheck(
  inspect: () => Promise<LocalAiAssessment>,
  signal: AbortSignal,
): HTMLDialogElement {
  const heading = element('h2', { id: 'hardwareCheckTitle', text: texts.title })
  const state = element('p', { role: 'status', text: texts.checking })
  const list = element('ul')
  const resources = element('section', { hidden: true }, element('h3', { text: 'Computer resources' }), list)
  // Names dialog before it is declared, which works because the callback runs only on a click.
  const close = createButton('Close', 'secondary', () => dialog.close())
  const dialog = element(
    'dialog',
    { class: 'hardwareCheck', 'aria-labelledby': heading.id },
    ...[heading, element('p', { class: 'help', text: texts.help }), state, resources],
    element('div', { class: 'dialogActions' }, close),
  )
  // With a signal that has already ended, the dialog is returned unattached and unopened, and the
  // computer isn't inspected.
  if (signal.aborted) return dialog

  const end = () => dialog.close()
  signal.addEventListener('abort', end, { once: true })
  // Button, Escape and signal all end in this event, so the tidying is done here once.
  dialog.addEventListener('close', () => {
    signal.removeEventListener('abort', end)
    dialog.remove()
  })
  // It has to be in the document first, as showModal() throws for a dialog that isn't connected.
  document.body.append(dialog)
  dialog.showModal()
  inspect().then(
    (assessment) => {
      if (!dialog.open) return
      // For 'manual' this is "Manual editing." with its full stop. It is cut out of the message
      // below, so that the name isn't said twice.
      const name = `${capacityNames[assessment.capacity]}.`
      // One of the messages begins with it.
      const message = assessment.message.replace(name, '').trim()
      setText(state, `${name} ${message} ${texts.only}`)
      list.replaceChildren(...linesOf(assessment).map((text) => element('li', { text })))
      show(resources, true)
    },
    () => {
      // A rejection after closing changes nothing. In an open dialog the resources section stays
      // hidden.
      if (dialog.open) setText(state, texts.failed)
    },
  )
  return dialog
}
