/*
 * Finds the help topic that best fits a creator's question and turns it into an answer with a
 * button that opens the right page. The topics are a fixed table, and each lists beginnings of
 * words that a question about it may contain. A question is reduced to plain lower-case words and
 * scored against each topic by how many of those beginnings it holds. The highest score wins, the
 * earlier topic wins a tie, and a question that fits nothing gets no answer. Both the order of the
 * table and the choice of words therefore decide what a creator reads.
 */
import type { HelpAnswer } from '../contract.ts'

/** What creators ask about the app, and where it lies. */
interface HelpTopic {
  /** Beginnings of the words by which a question names it. */
  words: readonly string[]
  /**
   * Shown as it stands, so it has to make sense without the question.
   */
  response: string
  /** By this name the app knows a tour that shows it. */
  featureId?: string
  /** The name of the app's page in its own list of tasks. */
  task: string
  /**
   * Names the page to the creator: it follows "Open" on the button and is the title of the
   * walkthrough where there are steps.
   */
  page: string
  /**
   * Topics without steps get an answer without a walkthrough.
   */
  steps?: readonly string[]
}

/** Where several fit equally well, the earlier one is meant. */
const topics: readonly HelpTopic[] = [
  {
    words: ['browser source', 'obs', 'streaming software', 'broadcasting software', 'source', 'see nothing'],
    response: 'Your stream needs two browser sources: Foreground & Sponsors and Alerts & Giveaways.',
    task: 'help-scene',
    page: 'Project Outputs',
    steps: [
      'In Project Outputs, copy the address of Foreground & Sponsors.',
      'In your broadcasting software, add a Browser source and paste the address as its URL. Set its size to 1920 × 1080.',
      'Do the same with Alerts & Giveaways, above the first.',
    ],
  },
  {
    words: ['alert', 'follower', 'notification', 'sound for', 'bits'],
    response:
      'Alerts has a card for everything that viewers do: follows, subscriptions, gifts and raids. Each has its own picture, sound and words, and a test that plays it.',
    task: 'help-alerts',
    page: 'Alerts',
  },
  {
    words: ['alert', 'alert sound', 'no sound', 'a sound', 'silent'],
    response:
      'Alerts play without a sound until you add one. Open Alerts and choose Add a sound: it then plays for every alert that has none of its own.',
    task: 'help-alerts',
    page: 'Alerts',
  },
  {
    words: ['widget', 'overlay', 'layout', 'scene', 'banner', 'countdown'],
    response:
      'The Feature Library shows every widget as it looks on your stream. In the Project Editor, Add to scene puts one on your canvas.',
    featureId: 'projects',
    task: 'help-library',
    page: 'Feature Library',
  },
  {
    words: ['color', 'colour', 'theme', 'design', 'font', 'look of', 'of my overlay'],
    response: 'Project Look has the themes and colors of your overlays, with a preview that only you see.',
    task: 'help-look',
    page: 'Project Look',
  },
  {
    words: ['connect', 'link', 'twitch', 'youtube', 'kick', 'tiktok', 'rumble', 'platform', 'account'],
    response:
      'The Connection Center shows each of your platforms, whether it comes through, and the button that mends it.',
    featureId: 'connections',
    task: 'help-connections',
    page: 'Connection Center',
  },
  {
    words: ['voice', 'speak', 'aloud', 'sounds like', 'microphone', 'talk'],
    response: 'Under Voice you choose what your Tavrin sounds like, and where you hear it.',
    featureId: 'voice',
    task: 'help-voice',
    page: 'Voice',
  },
  {
    words: ['poll', 'vote', 'question to', 'ask my viewers'],
    response:
      'Write a question and its answers under Polls. Viewers of all platforms vote together, from their own chat.',
    featureId: 'shared-poll',
    task: 'help-polls',
    page: 'Polls',
  },
  {
    words: ['queue', 'play with', 'line up'],
    response: 'Open the Viewer Queue: viewers join from chat, and you call up who plays next.',
    featureId: 'game-queue',
    task: 'help-queue',
    page: 'Viewer Queue',
  },
  {
    words: ['giveaway', 'prize', 'raffle', 'winner'],
    response:
      'Giveaways run from the Live page. Name a prize and open it; viewers enter from chat, and the draw is shown on stream.',
    featureId: 'giveaways',
    task: 'help-giveaways',
    page: 'Live',
  },
  {
    words: ['subathon', 'timer', 'marathon'],
    response: 'The subathon timer grows with support. You decide how much time each gift adds.',
    task: 'help-subathon',
    page: 'Subathon',
  },
  {
    words: ['goal', 'goal for', 'progress bar'],
    response: 'Goals shows your community how close it is. Count subscriptions, or set the number yourself.',
    task: 'help-goals',
    page: 'Goals',
  },
  {
    words: ['charity', 'fundrais', 'donat', 'extra life'],
    response: 'Under Charity you name your fundraiser. Its total, its donors and the way to give then show on stream.',
    task: 'help-charity',
    page: 'Charity',
  },
  {
    words: ['chat', 'moderat', 'spam', 'bad word', 'ban'],
    response: 'Audience & Chat brings all your chats together. There you also write to them and moderate.',
    task: 'help-chat',
    page: 'Audience & Chat',
  },
  {
    words: ['go live', 'broadcast', 'record', 'without', 'camera'],
    response: 'Broadcast Studio sends and records your stream without other software.',
    task: 'help-broadcast',
    page: 'Broadcast Studio',
  },
  {
    words: ['stream key', 'my key', 'server', 'rtmp', 'destination'],
    response:
      'Open Output settings in Broadcast Studio: Stream destination takes the server and stream key that your platform gives you.',
    task: 'help-broadcast',
    page: 'Broadcast Studio',
  },
  {
    words: ['stop stream', 'stop my stream', 'end stream', 'end my stream', 'go offline'],
    response:
      'In Broadcast Studio, press End stream. If you stream with other software, end the broadcast there, then press End Dazivo Dirududov at the top.',
    task: 'help-broadcast',
    page: 'Broadcast Studio',
  },
  {
    words: [
      'reading chat',
      'reading my chat',
      'read chat',
      'reads chat',
      'reads my chat',
      'chat voice',
      'voice',
      'aloud',
    ],
    response:
      'Chat voice reads your chats aloud. Pause chat voice stops it, on the Live page and under Audience & Chat; messages still show.',
    task: 'help-chat',
    page: 'Audience & Chat',
  },
  {
    words: ['report', 'recap', 'how it went', 'last stream'],
    response: 'After Stream keeps a report of every evening, and helps you thank those who were there.',
    task: 'help-reports',
    page: 'After Stream',
  },
  {
    words: ['raid'],
    response:
      'You start a raid from the Live page. Those who are sent to you are welcomed as you choose under Incoming Raids.',
    task: 'help-raids',
    page: 'Live',
  },
  {
    words: ['clip', 'switch', 'stream deck', 'hotkey', 'shortcut'],
    response: 'Stream Controls connects your streaming software, saves clips and gives you keys for a control deck.',
    task: 'help-controls',
    page: 'Stream Controls',
  },
  {
    words: ['sponsor', 'advert'],
    response:
      'Under Sponsors you add their pictures and texts. Several take turns on stream, and their time is counted.',
    task: 'help-sponsors',
    page: 'Sponsors',
  },
  {
    words: ['set up', 'setup', 'start', 'begin', 'first stream', 'new'],
    response:
      'The guided setup leads you from this computer to a first alert on your stream. It remembers how far you came.',
    task: 'setup',
    page: 'Guided Setup',
  },
]

/**
 * Each answer carries this same address; what tells the pages apart is the task beside it.
 */
const SETUP = '/workspace/setup'

/** By how many of its words a question names the topic. */
function fit(question: string, { words }: HelpTopic): number {
  // The space in front ties a match to the start of a word: "obs" is found in "into obs" but not
  // in "jobs", while "fundrais" covers both "fundraiser" and "fundraising". Each entry counts
  // once, however often the question repeats it. Overlapping entries count separately, so "a goal
  // for" scores 2 with "goal" and "goal for", which is how a topic can be given more weight.
  return words.filter((word) => question.includes(` ${word}`)).length
}

/** Answers a creator's "How do I …?"; nothing when it is about something else. */
export function helpWith(question: string): HelpAnswer | undefined {
  // Whatever is neither a letter nor a digit becomes a single space, so "What's OBS?" turns into "
  // what s obs ". Entries in the table must be written the same way, in lower case and without
  // punctuation, or they never match. The leading space lets the first word of a question match as
  // well.
  const asked = ` ${question.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, ' ')}`
  const [best] = topics.map((topic) => ({ topic, fits: fit(asked, topic) })).sort((one, other) => other.fits - one.fits)
  // The best topic may still have a score of 0, which means that none fits. Without this check,
  // such a question would get the first topic of the table.
  if (!best?.fits) return undefined
  const { response, featureId, task, page, steps } = best.topic
  // Fields that the topic lacks are left out altogether. The steps are copied, so whoever changes
  // an answer doesn't change the table that later questions are answered from.
  return {
    answered: true,
    response,
    ...(featureId && { featureId }),
    ...(steps && { walkthrough: { id: task, title: page, steps: [...steps] } }),
    nextAction: { href: SETUP, label: `Open ${page}`, desktopTask: task },
  }
}
