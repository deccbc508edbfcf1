/*
 * Builds Home's leading card once and then updates it in place. Snapshots, session changes and
 * setup changes all end in one draw, which first decides whether the setup leads and then sets the
 * words, buttons and to-dos to match. The session caption and the outage notice for the header ask
 * the same question, so that the parts don't contradict each other. Needs and shortcuts are
 * filtered by the routes that the navigation offers at the time of drawing.
 */
import type { WindowAccount } from '../../../base/account/window/index.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createStateWord,
  element,
  replaceKeyedChildren,
  setClass,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { streamSectionRoutes } from '../../../base/window-shell/routes.ts'
import { createMascotOrb, type Shell, tavrinBrandWelcome } from '../../../base/window-shell/window/index.ts'
import { homeSessionCaption } from '../../../evening/stream-session/session-texts.ts'
import { homeGreeting, homeLeadsWithSetup, homeSetupLeadCopy } from '../../first-setup/first-run-setup.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'
import { nextSetupStep } from '../../first-setup/setup-steps.ts'
import { creatorLiveStatus } from '../creator-live-status.ts'
import { creatorSetupNeeds, type HomeShortcut, homeHeadline, homeShortcuts, type SetupNeed } from '../home-overview.ts'
import { usableStreamingPlatforms } from '../preflight.ts'

/** What the app puts on stream, for those who don't know it yet. Others never load these pictures. */
function createFirstPictures(): { root: HTMLElement; showWhile(unpaired: boolean): void } {
  const pictures = (
    [
      ['landscape', 'A game with an alert, the chat, the latest supporters, a goal and the viewers’ characters'],
      ['portrait', 'The same on a tall stream'],
    ] as const
  ).map(([format, alt]) => ({ format, image: element('img', { alt, decoding: 'async' }) }))
  const root = element('div', { class: 'homePictures' }, ...pictures.map(({ image }) => image))
  return {
    root,
    showWhile(unpaired) {
      show(root, unpaired)
      for (const { format, image } of pictures) {
        // An image without a source loads nothing, so the pictures are fetched the first time they
        // are wanted. The second condition keeps later draws from setting the same source again.
        if (unpaired && !image.src) image.src = `assets/first-page-${format}.webp`
      }
    },
  }
}

/** The first thing that Home says: how it stands, and what comes next. */
export function createOverview(
  { navigation, session, status: view, pinnedTools, provideTrouble }: Shell,
  { enterCode, connectAccount }: Pick<WindowAccount, 'enterCode' | 'connectAccount'>,
  setup: SetupRecord,
  preflight: HTMLButtonElement,
) {
  const greeting = element('p', { class: 'eyebrow' })
  const live = createStateWord('quiet', '', 'creatorLiveStatus')
  // Platforms learn of the end of a stream later than the app.
  live.classList.add('whileStreamIsWell')
  const headline = element('h2', { id: 'commandCenterHeadline', text: 'QIV Tavrin' })
  const copy = element('p', { class: 'homeCopy' })
  const heroActions = element('div', { id: 'commandHeroActions', class: 'actions' })
  const caption = element('p', { id: 'commandSessionStatus', class: 'caption homeCopy' })
  // Has no label yet: the first draw chooses between starting and resuming the setup.
  const lead = createButton('', 'primary', () => navigation.openSidebarRoute('guided-setup'), {
    id: 'commandSetupLead',
    hidden: true,
  })
  const codeButton = createButton('Use a pairing code', 'secondary', enterCode, { hidden: true })
  const needsList = element('ul', { class: 'rows', 'aria-label': 'Still to do' })
  const welcome = tavrinBrandWelcome()
  const mascot = createMascotOrb()
  const pictures = createFirstPictures()
  const root = element(
    'section',
    { id: 'readiness', class: 'card homeOverview', 'aria-labelledby': headline.id },
    element(
      'div',
      { class: 'homeLead' },
      element(
        'div',
        { class: 'homeWords' },
        element('div', { class: 'homeGreeting' }, greeting, live),
        headline,
        copy,
        element('div', { class: 'actions' }, lead, heroActions, codeButton, preflight),
        caption,
      ),
      welcome,
      mascot,
    ),
    pictures.root,
    needsList,
    pinnedTools,
  )

  // One button serves both places: primary as the main step, secondary in the list of what is
  // left.
  function createAction({ action, route }: SetupNeed, kind: 'primary' | 'secondary'): HTMLButtonElement {
    const open = () => {
      // The page is opened before the pairing begins, so that it is there to show the progress.
      // The comparison with false matters: without a snapshot nobody knows whether the computer is
      // paired, and then nothing is started.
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
    // The field tells the two kinds apart, so a setup need must never be given a section of its
    // own.
    return 'section' in step ? createShortcut(step) : createAction(step, 'primary')
  }

  // Leaves out shortcuts whose page isn't there, and the one that leads where the main step
  // already goes, so that two buttons don't open the same page. A section without an entry in the
  // route table is taken as the route itself.
  function shortcutsBeside(need: SetupNeed | undefined): HomeShortcut[] {
    return homeShortcuts.filter(({ section }) => {
      const route = streamSectionRoutes[section] ?? section
      return navigation.offers(route) && route !== need?.route
    })
  }

  /** TikTok's reader waits for the creator's LIVE as soon as it is set up, in the middle of the setup. */
  const onlyWaits = () => !session.streamAssistantRequested && view.current?.livePlatforms.length === 0
  // A running assistant counts as a stream unless it merely waits. With TikTok active, nobody live
  // and no assistant requested, the setup still leads; one live platform or a request is enough to
  // change that. Nothing is remembered, so each caller gets the answer of the moment.
  const leadsWithSetup = () => {
    const { complete, deferred } = setup
    return homeLeadsWithSetup({ complete, deferred, streamActive: view.assistantRunning && !onlyWaits() })
  }

  // Runs at every draw, often with nothing new to say. A snapshot with equal contents must leave
  // the page untouched, so changes go through the helpers and not through direct writes to the
  // elements.
  function renderReadiness(status: BridgeStatus): void {
    const leads = leadsWithSetup()
    const words = leads ? homeSetupLeadCopy : homeHeadline(status)
    show(welcome, !status.paired)
    pictures.showWhile(!status.paired)
    show(mascot, status.paired)
    show(codeButton, !status.paired)
    show(preflight, status.paired)
    setText(greeting, homeGreeting(status.accountDisplayName, setup.complete))
    // Live platforms count only while the service is online, as an offline snapshot may still
    // carry old ones.
    const isSeen = status.serverOnline && status.livePlatforms.length > 0
    setState(live, isSeen ? 'good' : 'quiet', creatorLiveStatus(status))
    // The quiet state is hidden while the app itself broadcasts, since it would deny a stream that
    // is running. A stream that a platform does see is shown in either case.
    show(live, status.paired && (isSeen || !session.broadcasting))
    setText(headline, words.headline)
    setText(copy, words.copy)
    setText(lead, setup.begun ? homeSetupLeadCopy.resume : homeSetupLeadCopy.start)
    show(lead, leads)
    renderSteps(status, leads)
  }

  /** While the setup leads, it alone says what comes next. */
  function renderSteps(status: BridgeStatus, leads: boolean): void {
    const needs = leads ? [] : creatorSetupNeeds(status, usableStreamingPlatforms(status))
    // Needs without a page to mend them are dropped before the first is picked, so the main button
    // always has somewhere to go. With no usable platform and no voice, reviewing the platforms
    // becomes the button and choosing a voice goes to the list.
    const [first, ...others] = needs.filter(({ route }) => navigation.offers(route))
    const shortcuts = status.paired && !leads ? shortcutsBeside(first) : []
    const steps = [...(first ? [first] : []), ...shortcuts]
    // The label is the key by which a step is known from draw to draw, so two steps in the same
    // list must not share one.
    const key = ({ label }: SetupNeed | HomeShortcut) => label
    replaceKeyedChildren(heroActions, steps, key, createHeroAction)
    replaceKeyedChildren(needsList, others, key, createNeed)
    show(heroActions, steps.length > 0)
    show(needsList, others.length > 0)
  }

  // Also runs before the first snapshot, when the computer is taken as unpaired. The class on the
  // body lets styles outside this card follow the assistant.
  function showSession(): void {
    const active = view.assistantRunning
    const paired = view.current?.paired ?? false
    setClass(document.body, 'assistantRunning', active)
    setText(
      caption,
      leadsWithSetup() ? `Next: ${nextSetupStep(setup, paired)}` : homeSessionCaption({ active, paired }),
    )
  }

  // Without a snapshot there is nothing to say about readiness, but the caption and the body class
  // are still set.
  function draw(): void {
    if (view.current) renderReadiness(view.current)
    showSession()
  }

  // Its headline says it already.
  const tellHeader = provideTrouble(({ paired, serverOnline, serviceTrouble }) => {
    // While the setup leads, the headline speaks of the setup and not of the outage, so the header
    // has to tell it. The same goes for the other routes, where this card isn't seen.
    const isSaid = paired && !serverOnline && navigation.route === 'command' && !leadsWithSetup()
    return isSaid ? { sentence: serviceTrouble, loses: 'support', onPage: true } : undefined
  })
  // The answer depends on the open route, which changes without a new snapshot, so it has to be
  // worked out again at each move.
  navigation.onRoute(tellHeader)
  // The session and the setup change on their own, and either can turn who leads. Listening to
  // snapshots alone would leave old words standing until the next one.
  session.changed.add(draw)
  setup.changed.add(draw)
  view.draw(draw, 'home')
  return root
}
