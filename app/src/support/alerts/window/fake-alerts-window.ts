/*
 * Stands in for the shell, the main process and the stream around the alerts feature, so that
 * tests can run its real window code. The bridge keeps one configuration in memory and answers
 * each edit with the new state. Nothing is drawn by itself: a test changes the view, calls draw to
 * pass a status to the collected drawings, and calls open to go to a page.
 */
import { vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { type BridgeStatus, quietStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import type { RoutePage, Shell, StatusView, TroubleSource } from '../../../base/window-shell/window/index.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createFakeProjects } from '../../../stream/overlay-projects/fake-projects.ts'
import { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import type { AlertConfigAnswer, AlertRuleInput } from '../bridge.ts'
import { type LocalAlertAsset, type LocalAlertRule, normalizeLocalAlertConfig } from '../local-alert-config.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import { mountAlerts } from './index.ts'

type Drawing = Parameters<StatusView['draw']>[0]

/** The feature's window side in a bare page, beside a main process that keeps one configuration. */
export function mountFakeAlerts() {
  document.body.replaceChildren()
  const panel = document.body.appendChild(document.createElement('main'))
  const pages = new Map<string, RoutePage>()
  const routes: ((route: string) => void)[] = []
  const drawings: Drawing[] = []
  const view = { creator: 'ann', connected: true, sessionActive: true }
  // The creator at the last drawing, against which draw tells whether the creator has changed.
  let drawn = 'ann'

  const troubles: TroubleSource[] = []
  const news: string[] = []
  // Object.assign returns the view itself, so what a test sets on the view is at once what the
  // feature reads from its status.
  const status = Object.assign(view, {
    draw: (drawing: Drawing) => void drawings.push(drawing),
    say: (sentence: string) => void news.push(sentence),
  })
  const shell = {
    settings: { overlayOrigin: 'http://127.0.0.1:17841' },
    status,
    session: { changed: new Listeners<void>() },
    provideTrouble(source: TroubleSource) {
      // Nothing is told to a header here; troubles() asks the collected sources when a test wants
      // to know.
      troubles.push(source)
      return () => {}
    },
    frame: {
      // Panel and order are ignored: cards are made at once and stand in the order in which they
      // were placed.
      place: (card: HTMLElement | (() => HTMLElement)) => panel.append(card instanceof HTMLElement ? card : card()),
      refreshHeadline() {},
    },
    navigation: {
      provide: (route: string, page: RoutePage) => void pages.set(route, page),
      onRoute: (listener: (route: string) => void) => void routes.push(listener),
      openSidebarRoute() {},
      offers: () => true,
      provideControls() {},
    },
  } as unknown as Shell

  let chosen: LocalAlertAsset | undefined
  let saved: AlertConfigAnswer = { ...normalizeLocalAlertConfig(undefined), overlayUrl: '' }
  const bridge = {
    onLocalAlertConfig: vi.fn(),
    localAlertConfig: vi.fn(async () => saved),
    editAlertRule: vi.fn(async (start: AlertRuleInput, edits: AlertRuleInput) => {
      const known = saved.rules.find(({ id }) => id === start.id)
      // A stored rule goes before the start that was sent, and the edits before both. Without an
      // id the rule becomes 'new', so a second one without an id replaces the first.
      const rule = { ...(known ?? start), ...edits, id: start.id || 'new' } as LocalAlertRule
      // A new object is made each time, so answers given earlier don't change. The edited rule
      // moves to the end of the list.
      saved = { ...saved, rules: [...saved.rules.filter(({ id }) => id !== rule.id), rule] }
      return saved
    }),
    deleteAlertRule: vi.fn(async (id: string) => {
      saved = { ...saved, rules: saved.rules.filter((rule) => rule.id !== id) }
      return saved
    }),
    chooseAlertAsset: async () => {
      // The chosen file joins the stored assets as if it had been imported; without a choice the
      // dialog counts as cancelled and gives undefined.
      if (chosen) saved = { ...saved, assets: [...saved.assets, chosen] }
      return chosen
    },
    tiktokGiftCatalog: vi.fn(async () => []),
    pollAlerts: vi.fn(async () => ({ events: [], cursor: 0, settings: {} })),
    testAlert: vi.fn(async () => ({ message: 'Test alert queued.' })),
    copyDiagnostics: vi.fn(async (_text: string) => true as const),
  }
  const editing = new Editing(createFakeProjects())
  const onStream = new OnStream({
    status: shell.status,
    editing,
    widgets: { offered: () => ['alert'], find: () => undefined },
  })
  const alerts = mountAlerts(shell, bridge as unknown as AlertsBridge, {
    editing,
    onStream,
    connections: { openConnectionControl() {} },
  })
  return {
    shell,
    bridge,
    alerts,
    editing,
    view,
    /** What the window's header was told. */
    news,
    // Sources without trouble give an empty list, which flatMap drops, so the length is the number
    // of present troubles.
    troubles: () => troubles.flatMap((read) => read(quietStatus())?.sentence || []),
    /** The file dialog's next answer. */
    choose(asset: LocalAlertAsset) {
      chosen = asset
    },
    draw(snapshot: Partial<BridgeStatus>) {
      const creatorChanged = view.creator !== drawn
      // Someone can only have left if there was a creator before: from '' to ann is a change, but
      // nobody left.
      const creatorLeft = creatorChanged && drawn !== ''
      const change = { creator: view.creator, creatorChanged, creatorLeft }
      drawn = view.creator
      // Each snapshot starts from the quiet status, not from the one before, so draw({}) ends all
      // troubles of an earlier drawing.
      const current = { ...quietStatus(), ...snapshot }
      // Set before the drawings run, so that those reading the status instead of their argument
      // see the same state.
      Object.assign(view, { current })
      for (const drawing of drawings) drawing(current, change)
    },
    /** Opens a page and waits for what it asks. */
    async open(route: string) {
      // The route listeners hear of the route before the page is opened, and also when no page is
      // known for it.
      for (const listener of routes) listener(route)
      const page = pages.get(route)
      page?.opened?.(route)
      page?.look?.()
      await settled()
      // The page is told that it was left as soon as it has settled, but its cards stay in the
      // body, so tests can go on using them.
      page?.left?.()
    },
  }
}

export function settled(): Promise<void> {
  // Enough for the fake bridge, whose answers are promises that are already resolved; a test that
  // holds one back has to release it first.
  return wait(0)
}
