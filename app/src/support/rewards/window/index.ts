/*
 * Puts the reward cards and the shop cards into the window's frame and gives each of the two
 * routes its headline. The reward cards share one book: a status change names the creator to it, a
 * changed creator or an opened route reloads it, and answered alerts feed it their redemptions.
 * Cards come into being only when the frame asks for them, so status changes pass over those not
 * made yet. The three shop cards belong to one object that is made on first use.
 */
import './rewards.css'
import { counted } from '../../../base/core/counted.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { createAlertTroubleNotice, createUnseenNotice, type MountedAlerts } from '../../alerts/window/index.ts'
import { type ChannelPointAlerts, createChannelPointAlerts } from './channel-point-alerts.ts'
import { NativeRewardEditor } from './native-reward-editor.ts'
import { RewardAlertEditor } from './reward-alert-editor.ts'
import { RewardBook, type RewardsBridge } from './reward-book.ts'
import { findableRewards } from './reward-search.ts'
import { ShopCards, type ShopsBridge } from './shop-cards.ts'

const ALERTS = 'alert-studio'
const REWARDS = 'channel-points'
const SHOPS = 'shops'

export interface RewardsOptions {
  alerts: Pick<MountedAlerts, 'answered' | 'desk' | 'headline' | 'unseen'>
  studio: Pick<Studio, 'tools'>
  editor: Pick<ProjectEditor, 'unseen'>
}

/** Alerts for channel point rewards and for purchases in the creator's shops. */
export function mountRewards(
  shell: Shell,
  bridge: RewardsBridge & ShopsBridge,
  { alerts, studio, editor }: RewardsOptions,
): void {
  // A redemption or a purchase reaches the stream like every other alert, or doesn't.
  for (const notice of [() => createAlertTroubleNotice(shell), () => createUnseenNotice(studio, editor)]) {
    shell.frame.place(notice, { panel: 'localAlertPanel', routes: [REWARDS], order: -1 })
    shell.frame.place(notice, { panel: 'shopsPanel', routes: [SHOPS], order: -1 })
  }
  mountChannelPoints(shell, bridge, alerts, studio.tools.editing)
  mountShops(shell, bridge, alerts)
}

function mountChannelPoints(
  shell: Shell,
  bridge: RewardsBridge,
  alerts: RewardsOptions['alerts'],
  editing: Editing,
): void {
  const { frame, navigation, settings, status } = shell
  const book = new RewardBook(bridge)
  // Both stay undefined until the frame runs their factories below, so later uses go through `?.`
  // and do nothing before that.
  let card: ChannelPointAlerts | undefined
  let setups: NativeRewardEditor | undefined

  function createCard(): HTMLElement {
    card = createChannelPointAlerts({
      book,
      openRewardSetup: bridge.openRewardSetup,
      unseen: alerts.unseen,
      // The card hands over the callbacks that the editor's options still need, `moved` and
      // `gone`.
      createEditor: (moves) =>
        new RewardAlertEditor({
          overlayOrigin: settings.overlayOrigin,
          editing,
          book,
          desk: alerts.desk,
          ...moves,
        }),
    })
    return card.card
  }
  function createSetups(): HTMLElement {
    setups = new NativeRewardEditor(bridge)
    // The card may be made after the status was last drawn, so it gets the current creator at once
    // and doesn't wait for the next change.
    setups.showCreator(status.creator)
    return setups.card
  }
  frame.place(createCard, { panel: 'localAlertPanel', routes: [REWARDS, ALERTS], order: 2 })
  frame.place(createSetups, { panel: 'localAlertPanel', routes: [REWARDS], order: 3 })

  // Follows the placements above: the alerts card stands on both routes and needs the book there,
  // while the setups stand only on the rewards route.
  function load(): void {
    if ([REWARDS, ALERTS].includes(navigation.route)) void book.load()
    if (navigation.route === REWARDS) setups?.load()
  }
  status.draw((_, { creator, creatorChanged }) => {
    // The creator is told before anything loads, because the setups ask for nothing while they
    // know of no creator.
    book.showCreator(creator)
    setups?.showCreator(creator)
    if (creatorChanged) load()
  })
  navigation.onRoute(load)
  alerts.answered.add(({ answer }) => {
    // Every event has to reach the book. A `some` would stop at the first new redemption and leave
    // the later ones unnoted.
    const found = answer.events.filter((event) => book.noteRedemption(event))
    if (found.length > 0) card?.noteNewReward()
  })
  book.changed.add(() => {
    if (navigation.route === REWARDS) frame.refreshHeadline()
  })

  navigation.provideControls(() =>
    findableRewards(book, REWARDS, (reward) => {
      navigation.openSidebarRoute(REWARDS)
      card?.edit(reward)
    }),
  )

  // The first case that applies wins, from the most pressing to the plain count. A missing list
  // means it isn't loaded yet, which is not the same as a list without alerts of its own. With 3
  // such alerts, `counted` gets 3 and both wordings.
  function headline(): string {
    if (!status.connected) return 'Connect this computer to see your rewards'
    if (alerts.unseen()) return alerts.headline()
    if (!book.list) return 'Give your rewards their own alerts'
    if (!book.list.showOnStream) return 'Redemptions stay off your stream'
    const own = book.list.alerts.length
    if (own === 0) return 'Every reward plays a plain alert'
    return counted(own, 'reward has its own alert', 'rewards have their own alerts')
  }
  navigation.provide(
    {
      key: REWARDS,
      label: 'Channel Points',
      area: 'stream',
      parent: ALERTS,
      description: 'What your stream plays when viewers redeem a reward.',
    },
    {
      panel: 'localAlertPanel',
      feature: 'rewards',
      headline,
      // A sound or picture of the creator's own may play for a reward.
      opened: () => void alerts.desk().book.load(),
    },
  )
}

function mountShops(
  { frame, navigation, status }: Shell,
  bridge: ShopsBridge,
  { desk, headline: alertsHeadline, unseen }: Pick<MountedAlerts, 'desk' | 'headline' | 'unseen'>,
): void {
  let made: ShopCards | undefined
  // Makes the shop cards on the first call and returns the same object afterwards, so the three
  // placements below share one state and one change listener.
  function cards(): ShopCards {
    if (made) return made
    made = new ShopCards({ bridge, desk })
    made.changed.add(() => {
      if (navigation.route === SHOPS) frame.refreshHeadline()
    })
    made.showCreator(status.creator)
    return made
  }
  for (const index of [0, 1, 2]) {
    frame.place(() => cards().cards[index]!, { panel: 'shopsPanel', routes: [SHOPS], order: index })
  }
  status.draw((_, { creator, creatorChanged }) => {
    // Uses `made` and not `cards()`, so that a status change alone never builds the cards.
    made?.showCreator(creator)
    if (creatorChanged && navigation.route === SHOPS) made?.opened()
  })

  function headline(): string {
    // Cards that aren't made or have no state yet count as 0, which gives the invitation. Of three
    // connections with the second one switched off, `on` is 2.
    const on = made?.state?.connections.filter(({ enabled }) => enabled).length ?? 0
    if (on === 0) return 'Celebrate what viewers buy'
    if (unseen()) return alertsHeadline()
    return counted(on, 'shop raises alerts', 'shops raise alerts')
  }
  navigation.provide(
    {
      key: SHOPS,
      label: 'Shops',
      area: 'stream',
      parent: ALERTS,
      description: 'Paid orders in your shops, with an alert on your stream.',
    },
    { panel: 'shopsPanel', headline, opened: () => cards().opened(), left: () => made?.left() },
  )
}
