import type { Pairing } from '../api/pairing.ts'
import type { UnknownRecord } from '../contract.ts'
import type { Creator } from '../creator.ts'
import type { Line, PageState, Row, Value } from '../page-state.ts'
import type { Service } from '../service.ts'
import type { Feeds } from '../stream/feeds.ts'
import { html, Markup } from './markup.ts'

/** Whose page it is, and what its controls work on. */
export interface Desk {
  service: Service
  pairing: Pairing
  creator: Creator
  feeds: Feeds
}

/** Carries something out and says how it went, with an answer for a script that goes on with it. */
export type Action = (desk: Desk, asked: UnknownRecord) => string | { message: string; answer: unknown }

interface Form {
  values(desk: Desk): Record<string, Value>
  save: Action
}

/** Some panels that belong together, with everything their controls do. */
export interface Area {
  id: string
  title: string
  panels(desk: Desk): Markup[]
  forms?: Record<string, Form>
  actions?: Record<string, Action>
  lines?(desk: Desk): Record<string, Line>
  lists?(desk: Desk): Record<string, Row[]>
}

export function stateOf(areas: readonly Area[], desk: Desk, said: ReturnType<Action> = ''): PageState {
  const outcome = typeof said === 'string' ? { message: said } : said
  const state: PageState = { ...outcome, forms: {}, lines: {}, lists: {} }
  for (const area of areas) {
    for (const [name, form] of Object.entries(area.forms ?? {})) state.forms[name] = form.values(desk)
    Object.assign(state.lines, area.lines?.(desk))
    Object.assign(state.lists, area.lists?.(desk))
  }
  return state
}

/** The state that a page is sent with, so that it never shows empty fields. */
export function stateScript(areas: readonly Area[], desk: Desk): Markup {
  const state = JSON.stringify(stateOf(areas, desk)).replaceAll('<', '\\u003c')
  return html`<script type="application/json" id="state">${new Markup(state)}</script>`
}

export const status = html`<p class="status" role="status"></p>`

export const tabs = (areas: readonly Area[]): Markup =>
  html`<nav class="tabs">${areas.map(({ id, title }) => html`<button type="button" data-tab="${id}">${title}</button>`)}</nav>`

/** Panels in two columns of their own, so that a panel that grows moves no other one to the side. */
export function inColumns(...groups: readonly (readonly Markup[])[]): Markup {
  const column = (side: number) => groups.flatMap((panels) => panels.filter((_, index) => index % 2 === side))
  return html`<div class="panels"><div>${column(0)}</div><div>${column(1)}</div></div>`
}
