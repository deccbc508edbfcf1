export type Child = Node | string | undefined | false

/** Nothing folds away: what a page has to say is in view. */
type TagName = Exclude<keyof HTMLElementTagNameMap, 'details' | 'summary'>

type Marks = { [name: `data-${string}` | `aria-${string}`]: string | undefined }

/** The element's own properties, and beside them `class`, `text`, `role` and any data or aria attribute. */
export type Properties<Tag extends TagName> = Partial<Omit<HTMLElementTagNameMap[Tag], 'role'>> &
  Marks & { class?: string; text?: string; role?: string }

const ATTRIBUTE = /^(?:data-|aria-|role$|class$)/

export function element<Tag extends TagName>(
  tag: Tag,
  properties: Properties<Tag> = {},
  ...children: Child[]
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag)
  if (made instanceof HTMLButtonElement) made.type = 'button'
  for (const [name, value] of Object.entries(properties)) {
    if (value === undefined) continue
    if (name === 'text') made.textContent = value as string
    else if (ATTRIBUTE.test(name)) made.setAttribute(name, value as string)
    else Object.assign(made, { [name]: value })
  }
  made.append(...children.filter((child): child is Node | string => Boolean(child)))
  return made
}

export function button(label: string, kind: string, onclick: () => void): HTMLButtonElement {
  return element('button', { class: kind, text: label, onclick })
}
