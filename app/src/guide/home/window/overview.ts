import type { WindowAccount } from '../../../base/account/window/index.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  element,
  replaceKeyedChildren,
  setClass,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { streamSectionRoutes } from '../../../base/window-shell/routes.ts'
import { createMascotOrb, type Shell, tavrinBrandWelcome } from '../../../base/window-shell/window/index.ts'
import { homeSessionCaption } from '../../../evening/stream-session/session-texts.ts'
import { creatorSetupNeeds, type HomeShortcut, homeHeadline, homeShortcuts, type SetupNeed } from '../home-overview.ts'

/** The first thing that Home says: how it stands, and what comes next. */
export function createOverview(
  { navigation, session, status: view, pinnedTools }: Shell,
  { enterCode, connectAccount }: Pick<WindowAccount, 'enterCode' | 'connectAccount'>,
) {
  const greeting = element('p', { class: 'eyebrow', hidden: true })
  const headline = element('h2', { id: 'commandCenterHeadline', text: 'QIV Tavrin' })
  const copy = element('p', { class: 'homeCopy' })
  const heroActions = element('div', { id: 'commandHeroActions', class: 'actions' })
  const caption = element('p', { id: 'commandSessionStatus', class: 'caption homeCopy' })
  const codeButton = createButton('Use a pairing code', 'secondary', enterCode, { hidden: true })
  const needsList = element('ul', { class: 'rows', 'aria-label': 'Still to do' })
  const welcome = tavrinBrandWelcome()
  const mascot = createMascotOrb()
  const root = element(
    'section',
    { id: 'readiness', class: 'card homeOverview', 'aria-labelledby': headline.id },
    element(
      'div',
      { class: 'homeLead' },
      element(
        'div',
        { class: 'homeWords' },
        greeting,
        headline,
        copy,
        element('div', { class: 'actions' }, heroActions, codeButton),
        caption,
      ),
      welcome,
      mascot,
    ),
    needsList,
    pinnedTools,
  )

  function createAction({ action, route }: SetupNeed, kind: 'primary' | 'secondary'): HTMLButtonElement {
    const open = () => {
      navigation.openSidebarRoute(route)
      // The page that opens tells how the approval goes.
      if (view.current?.paired === false) void connectAccount()
    }
    return createButton(action, kind, open)
  }

  function createNeed(need: SetupNeed): HTMLElement {
    return element('li', { class: 'row' }, element('span', { text: need.label }), createAction(need, 'secondary'))
  }

  /** The window opens the section that stands in the button's data attributes. */
  function createShortcut({ section, label }: HomeShortcut): HTMLElement {
    return element('button', { class: 'secondary', text: label, 'data-go': 'stream', 'data-stream-section': section })
  }

  function createHeroAction(step: SetupNeed | HomeShortcut): HTMLElement {
    return 'section' in step ? createShortcut(step) : createAction(step, 'primary')
  }

  function shortcutsBeside(need: SetupNeed | undefined): HomeShortcut[] {
    return homeShortcuts.filter(({ section }) => {
      const route = streamSectionRoutes[section] ?? section
      return navigation.offers(route) && route !== need?.route
    })
  }

  function renderReadiness(status: BridgeStatus): void {
    const words = homeHeadline(status)
    show(welcome, !status.paired)
    show(mascot, status.paired)
    show(codeButton, !status.paired)
    const name = status.accountDisplayName.trim()
    setText(greeting, name.toUpperCase())
    show(greeting, name !== '')
    setText(headline, words.headline)
    setText(copy, words.copy)
    const direct = status.directTikTok.handle ? 1 : 0
    const needs = creatorSetupNeeds(status, status.connectedPlatforms.length + direct)
    const [first, ...others] = needs.filter(({ route }) => navigation.offers(route))
    const steps = [...(first ? [first] : []), ...(status.paired ? shortcutsBeside(first) : [])]
    const key = ({ label }: SetupNeed | HomeShortcut) => label
    replaceKeyedChildren(heroActions, steps, key, createHeroAction)
    replaceKeyedChildren(needsList, others, key, createNeed)
    show(heroActions, steps.length > 0)
    show(needsList, others.length > 0)
  }

  function showSession(): void {
    const active = view.sessionActive
    setClass(document.body, 'assistantRunning', active)
    setText(caption, homeSessionCaption({ active, paired: view.current?.paired ?? false }))
  }

  session.changed.add(showSession)
  view.draw((status) => {
    renderReadiness(status)
    showSession()
  }, 'home')
  return root
}
