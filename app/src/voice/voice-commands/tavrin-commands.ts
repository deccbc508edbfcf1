/*
 * Holds the catalogue of example commands and answers two questions about it: whether a command
 * can work now, and which commands match a category and a search. The catalogue is fixed when the
 * module loads, and the category list is derived from it. Availability is worked out on demand
 * from the status and the number of waiting questions, so nothing here has to be updated when the
 * state changes.
 */
import type { BridgeStatus } from '../../base/core/status.ts'
import { platformsSetUp, type TikTokSetup } from '../../chat/chat-readers/chat-platforms.ts'
import { normalizeVoiceText } from '../listening/voice-text.ts'

/**
 * What a command may depend on. A new member needs a thought in commandAvailable too, since
 * whatever is not handled there falls through to the paired check.
 */
type Requirement = 'paired' | 'chat' | 'questions' | 'alerts' | 'clips' | 'obs'

export interface TavrinCommand {
  category: string
  example: string
  description: string
  /** What must be in place for it to work. */
  requires?: Requirement
}

/**
 * Turns short tuples into full entries, so the category is written once per group. The requires
 * key is absent, not undefined, when a command needs nothing.
 */
const inCategory = (category: string, ...commands: [example: string, description: string, requires?: Requirement][]) =>
  commands.map(([example, description, requires]) => ({
    category,
    example,
    description,
    ...(requires && { requires }),
  }))

/** What the guide shows. Similar words do the same. */
export const tavrinCommands: readonly TavrinCommand[] = [
  ...inCategory('Shoutouts', [
    'Shout out CreatorName on Twitch',
    "Posts the creator's clickable channel link, uses Twitch's native shoutout when available, and shows their creator card on stream.",
    'paired',
  ]),
  ...inCategory('Raids', [
    'Record our Kick raid to CreatorName',
    'Saves the creator-confirmed Kick destination so Discord can show where the community went after the stream ends.',
    'paired',
  ]),
  ...inCategory(
    'Live attention',
    [
      'What needs my attention?',
      'Hear the highest-priority question, moderation concern, raid, supporter moment, or connection problem.',
    ],
    ['Mark that attention item done', 'Handle the current top item and move to the next one.'],
  ),
  ...inCategory(
    'Conversation',
    ['What can you do?', 'Hear a short summary of the features available right now.'],
    ['Help me welcome everyone.', 'Prepare a natural spoken message without posting in chat.'],
    ['What should we talk about next?', 'Ask for ideas based on what you have taught your Tavrin.'],
    [
      'Start a giveaway. … A gift card. … Gift card. … Yes.',
      'Answer natural follow-up questions without repeating the wake phrase.',
    ],
  ),
  ...inCategory(
    'Giveaways',
    ['Start a giveaway.', 'Choose the prize and keyword through a confirmed conversation.', 'paired'],
    ['Spin the giveaway wheel.', 'Lock entries and draw only after you confirm the real spin.', 'paired'],
  ),
  ...inCategory(
    'Viewer questions',
    ['Read the next viewer question.', 'Read the oldest waiting question aloud.', 'questions'],
    ['How many questions are waiting?', 'Hear the current question count.', 'chat'],
    [
      'Suggest an answer to the viewer question.',
      'Prepare a short spoken answer for the host to approve.',
      'questions',
    ],
    ['Dismiss the next question.', 'Remove the oldest question from the queue.', 'questions'],
  ),
  ...inCategory(
    'Chat reading',
    ['Pause chat reading.', 'Stop speaking messages while continuing to collect them.', 'chat'],
    ['Resume chat reading.', 'Continue speaking safe viewer messages.', 'chat'],
    ['Turn off Twitch chat reading.', 'Control each connected platform independently.', 'chat'],
  ),
  ...inCategory('Production', [
    'Switch to the gameplay scene.',
    'Change an OBS scene only when explicitly requested.',
    'obs',
  ]),
  ...inCategory('Clipping', [
    'Clip that.',
    'Create a native Twitch clip or use the configured studio replay shortcut.',
    'clips',
  ]),
  ...inCategory('Alerts', ['Test my follower alert.', 'Send one private test to the alert browser source.', 'alerts']),
  ...inCategory('Dazivo Dirududov', ['End Dazivo Dirududov.', 'Stop automatic listening and chat readers.', 'paired']),
]

export const EVERY_CATEGORY = 'All'
/**
 * A Set keeps the order of first appearance, so the list starts with “All”, “Shoutouts”, “Raids”
 * and follows the catalogue from there.
 */
export const commandCategories = [EVERY_CATEGORY, ...new Set(tavrinCommands.map(({ category }) => category))]

export type CommandStatus = Pick<BridgeStatus, 'paired' | 'connectedPlatforms'> &
  TikTokSetup & {
    /** Alerts have a way onto the stream. */
    alertSource: boolean
  }

/**
 * The order of the checks matters: commands without a requirement and those about questions are
 * decided before the status is looked at, so they work while it is still undefined.
 */
export function commandAvailable(
  { requires }: Pick<TavrinCommand, 'requires'>,
  status: CommandStatus | undefined,
  questions: number,
): boolean {
  if (!requires) return true
  // The queue alone decides: with 0 waiting it is unavailable, with 1 it is available, whatever
  // the status says.
  if (requires === 'questions') return questions > 0
  if (!status) return false
  if (requires === 'chat') return platformsSetUp(status).length > 0
  // What is left here is alerts, paired, clips and obs; the last three all come down to
  // status.paired.
  return requires === 'alerts' ? status.alertSource : status.paired
}

export function findCommands(category: string, search: string): TavrinCommand[] {
  // An empty query is contained in any text, so then the category alone decides what is found.
  const query = normalizeVoiceText(search)
  return tavrinCommands.filter((command) => {
    // Both sides are normalised the same way before they are compared. The query must occur as one
    // unbroken run, so two words that stand apart in an entry don't find it together.
    const words = normalizeVoiceText(`${command.category} ${command.example} ${command.description}`)
    return (category === EVERY_CATEGORY || category === command.category) && words.includes(query)
  })
}
