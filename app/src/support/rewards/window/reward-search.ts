/*
 * Turns the cards of the reward book into search entries, and starts a load when no list was read
 * yet.
 */
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { type ChannelPointCard, channelPointCardMeta } from '../reward-cards.ts'
import { providerNames } from '../reward-records.ts'
import type { RewardBook } from './reward-book.ts'

type Controls = ReturnType<Parameters<Shell['navigation']['provideControls']>[0]>

/** Every reward by its name, for the search: it opens the editor on it. */
export function findableRewards(book: RewardBook, route: string, edit: (reward: ChannelPointCard) => void): Controls {
  // Not awaited: until the list arrives there are no cards, so this call answers with an empty
  // array and a later one finds the rewards.
  if (!book.list) void book.load()
  return book.cards.map((reward) => ({
    id: `reward-${reward.key}`,
    label: `${reward.title} reward`,
    keywords: ['channel points', providerNames[reward.provider]],
    description: channelPointCardMeta(reward),
    route,
    state: 'ready',
    card: true,
    open: () => edit(reward),
  }))
}
