/*
 * Builds the table through which the controls of the pages reach their code. The fixed answers,
 * the actions of the areas and the save functions of their forms share one set of names. Each
 * entry is wrapped so that a call makes a desk for the creator, runs the action, keeps the service
 * and returns the fresh state of all areas.
 */
import { askedText } from '../asked.ts'
import type { UnknownRecord } from '../contract.ts'
import { type Creator, newLink } from '../creator.ts'
import type { PageState } from '../page-state.ts'
import type { Service } from '../service.ts'
import { ACCOUNT } from './account/account.ts'
import type { Action, Desk } from './area.ts'
import { stateOf } from './area.ts'
import { DASHBOARD } from './dashboard/dashboard.ts'
import { providerName } from './entrance.ts'
import { WORKSPACE } from './workspace.ts'

/**
 * Order counts: when two areas use the same action, form or line name, the later one replaces the
 * earlier one.
 */
const AREAS = [...DASHBOARD, ...ACCOUNT, ...WORKSPACE]

/** What the approval page and the providers' pages do. */
const ANSWERS: Record<string, Action> = {
  state: () => '',

  approve({ pairing, creator }, asked) {
    pairing.approve(askedText(asked, 'request', 100), creator)
    return 'This computer is connected. You can close this page and return to QIV Tavrin.'
  },

  refuse({ pairing }, asked) {
    pairing.refuse(askedText(asked, 'request', 100))
    return 'Nothing was connected.'
  },

  grant({ creator }, asked) {
    // The base only lets URL parse a bare path. "/auth/twitch/start?streamDetails=1" splits into
    // "", "auth", "twitch" and "start", so the first two parts are passed over.
    const { pathname, searchParams } = new URL(askedText(asked, 'path', 1000), 'https://localhost')
    const [, , provider = '', step] = pathname.split('/')
    if (step === 'start' && (provider === 'twitch' || provider === 'kick' || provider === 'youtube')) {
      // The earlier link is looked up before it is replaced, so that a Twitch link granted again
      // without a flag keeps the rights it had. Kick and YouTube get rewards without a flag, and
      // YouTube gets streamDetails too.
      const kept = creator.links[provider]
      const granted = (flag: string) => searchParams.get(flag) === '1'
      creator.links[provider] = {
        ...newLink(provider, creator.name, kept),
        rewards: provider !== 'twitch' || granted('rewardRead') || (kept?.rewards ?? false),
        streamDetails: provider === 'youtube' || granted('streamDetails') || (kept?.streamDetails ?? false),
      }
      return 'Access granted. Return to QIV Tavrin.'
    }
    // The Set keeps a login that is added twice from being listed twice.
    creator.logins = [...new Set([...creator.logins, providerName(provider)])]
    return 'This login was added to your account.'
  },

  deny: () => 'Nothing was granted.',
}

type PageAction = (asked: UnknownRecord, creator: Creator) => PageState

/** Everything that the controls of the pages do, by name. Each answers with what the page now shows. */
export function pageActions(service: Service, pairing: Desk['pairing']): Record<string, PageAction> {
  const actions = { ...ANSWERS }
  for (const area of AREAS) {
    Object.assign(actions, area.actions)
    // A form is called by its own name, so it must not share that name with an action.
    for (const [name, form] of Object.entries(area.forms ?? {})) actions[name] = form.save
  }
  const answering = ([name, action]: [string, Action]): [string, PageAction] => [
    name,
    (asked, creator) => {
      const desk = { service, pairing, creator, feeds: service.feeds(creator) }
      const said = action(desk, asked)
      // Reading the state changes nothing, so it is the one call that skips keeping. An action
      // that throws gets neither here nor to stateOf.
      if (name !== 'state') service.keep()
      return stateOf(AREAS, desk, said)
    },
  ]
  return Object.fromEntries(Object.entries(actions).map(answering))
}
