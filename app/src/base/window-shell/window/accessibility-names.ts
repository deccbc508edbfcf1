import { capitalized } from '../../core/capitalized.ts'
import { markStatusRegion } from '../../page-tools/window/index.ts'

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

const statusIds = [
  'detail',
  'studioTestStatus',
  'obsStatus',
  'clipStatus',
  'streamDeckStatus',
  'welcomeSettingsStatus',
  'autopilotTestResult',
  'streamSessionStatus',
  'nativeCommandStatus',
  'updateState',
]

function labelText(field: Field): string {
  const texts = [...(field.labels ?? [])].map((label) => label.textContent.replace(/\s+/g, ' ').trim())
  return texts.filter(Boolean).join(' ')
}

function inWords(identifier: string): string {
  return capitalized(identifier.replace(/([a-z])([A-Z])/g, '$1 $2').replace(/[-_]+/g, ' '))
}

/** What a screen reader calls a field: its label, else its placeholder, else its id as words. */
export function readableControlName(field: Field): string {
  const own = field.getAttribute('aria-label') || labelText(field)
  if (own) return own
  const placeholder = 'placeholder' in field ? field.placeholder : ''
  return placeholder || inWords(field.id || field.name || 'setting')
}

function within<Found extends Element>(root: Document | Element, selector: string): Found[] {
  const inside = [...root.querySelectorAll<Found>(selector)]
  return root instanceof Element && root.matches(selector) ? [root as Found, ...inside] : inside
}

/** Lets script focus the headings below the root, and gives fields a name that have none. */
export function applyAccessibilityNames(root: Document | Element = document): void {
  for (const heading of within(root, 'h2:not([tabindex])')) heading.setAttribute('tabindex', '-1')
  for (const field of within<Field>(root, ':is(input, select, textarea):not([aria-label], [aria-labelledby])')) {
    if (!field.labels?.length) field.setAttribute('aria-label', readableControlName(field))
  }
  for (const id of statusIds) {
    const status = document.getElementById(id)
    if (status) markStatusRegion(status)
  }
}

/** Names what is on the page now and whatever is added to it later. */
export function keepAccessibilityNames(): void {
  applyAccessibilityNames()
  new MutationObserver((changes) => {
    const added = new Set(changes.flatMap((change) => [...change.addedNodes]))
    for (const node of added) if (node instanceof Element && node.isConnected) applyAccessibilityNames(node)
  }).observe(document.body, { childList: true, subtree: true })
}
