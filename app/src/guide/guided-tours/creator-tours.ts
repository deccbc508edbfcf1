import type { GuidedTour } from '@qiv/events/tour'
import { streamSourceRequirement } from '../../stream/overlay-widgets/stream-sources.ts'

/** Opens the chooser of the Live screen's shortcuts, which is no page. */
export const PIN_CHOOSER = 'live-widget-chooser'

/** The control whose step waits until this computer is connected. */
export const COMPUTER_STATE = '#headerComputerStatus'
/** The address whose step waits until there is a project. */
export const ALERT_SOURCE = '#studioAlertUrl'
/**
 * The press that starts the evening. While something runs already, the header's button would end that: only what starts
 * the other chats is shown then, as long as it stands beside it.
 */
const start = {
  selector: 'body:not(.assistantRunning) #streamSessionButton, #streamSessionRest button',
  route: 'live',
  unavailable: 'Dazivo Dirududov is running already, so there is nothing to press here. Skip this step.',
} as const

/**
 * Every task that the creator can be walked through. A feature joins with its own; `tests/guides.test.ts` walks each of
 * them through the window.
 */
export const creatorTours: readonly GuidedTour[] = [
  {
    id: 'ready',
    title: 'Look over my stream setup',
    steps: [
      {
        title: 'Is this computer connected?',
        text: 'This says whether the computer is connected to your QIV account. Everything else needs it.',
        selector: COMPUTER_STATE,
        route: 'command',
      },
      {
        title: 'Check your platforms',
        text: 'Every platform you stream on stands here. One that lost its connection has a button that mends it.',
        selector: '#platformsCard',
        route: 'connections',
      },
      {
        title: 'Add your project sources',
        text: `${streamSourceRequirement} Copy each address from here into your streaming software.`,
        selector: ALERT_SOURCE,
        route: 'overlay-output',
      },
      {
        title: 'Send a test alert',
        text: 'An invented follower comes by. Watch your streaming software: the alert plays in Alerts & Giveaways.',
        selector: '#testProjectBroadcast',
        route: 'overlay-output',
      },
      {
        title: 'Start when you go live',
        text: 'This reads your chats and thanks your supporters. Your streaming software starts the broadcast itself.',
        ...start,
      },
    ],
    checks: [
      'You saw the test alert in your streaming software',
      'You heard it there too',
      'Your chats say “Connected”',
    ],
  },
  {
    id: 'first-stream',
    title: 'My first evening on stream',
    steps: [
      {
        title: 'Say what you stream',
        text: 'Write down what the next stream is about.',
        selector: '[data-local-sections="stream-plan"]',
        route: 'stream-plan',
      },
      {
        title: 'Start your Tavrin',
        text: 'Press this when you go live. It reads every chat until you end it.',
        ...start,
      },
      {
        title: 'Keep this page open',
        text: 'Chat, questions and your tools stand here together while you stream.',
        selector: '#liveChatCard',
        route: 'live',
      },
      {
        title: 'Read how it went',
        text: 'After the stream, its report waits here: who came, who gave and what to clip.',
        selector: '.afterStream > .pageHead',
        route: 'after-stream',
      },
    ],
  },
  {
    id: 'widgets',
    title: 'Add a widget to my stream',
    steps: [
      {
        title: 'Find a widget',
        text: 'Every widget stands here as it looks on your stream. Switch it on, then choose Edit in Project Editor.',
        selector: '#featureLibraryItems [data-library-id="chat"]',
        route: 'feature-library',
      },
      {
        title: 'Or add it where you arrange it',
        text: 'The Project Editor has the same widgets, with pictures, effects and whole scenes.',
        selector: '#addToScene',
        route: 'overlay-editor',
      },
      {
        title: 'Put it in its place',
        text: 'Drag the widget on the canvas, or its corner to change the size. Changes save by themselves.',
        selector: '#overlayDesignCanvas',
        route: 'widget-chat',
      },
      {
        title: 'See it work',
        text: 'This plays a sample of what you selected, for you alone.',
        selector: '#previewSelectedOverlayItem',
        route: 'widget-chat',
      },
      {
        title: 'Keep it at hand',
        text: 'On your Live screen, widgets that you need in the middle of a stream are one press away.',
        selector: '#pinChooser input',
        route: PIN_CHOOSER,
      },
    ],
    checks: ['The widget shows in your streaming software', 'It covers nothing that viewers need to see'],
  },
  {
    id: 'output',
    title: 'Show my project in my broadcast',
    steps: [
      {
        title: 'Copy the addresses',
        text: `${streamSourceRequirement} Each has its own address here.`,
        selector: ALERT_SOURCE,
        route: 'overlay-output',
      },
      {
        title: 'Try it',
        text: 'Send a test alert and look for it in your streaming software.',
        selector: '#testProjectBroadcast',
        route: 'overlay-output',
      },
    ],
    checks: ['Both sources say “Connected”', 'The test alert played in your streaming software'],
  },
  {
    id: 'poll',
    title: 'Ask my viewers a question',
    steps: [
      {
        title: 'Write the question',
        text: 'Keep it short: viewers read it in passing.',
        selector: '#pollQuestion',
        route: 'shared-poll',
      },
      {
        title: 'Give the answers',
        text: 'Viewers vote with the number of an answer, from the chat of any platform.',
        selector: '#pollOptions',
        route: 'shared-poll',
      },
      {
        title: 'Start it',
        text: 'The poll begins when you press this. It shows on stream while it runs.',
        selector: '#startSharedPoll',
        route: 'shared-poll',
      },
    ],
  },
  {
    id: 'queue',
    title: 'Let viewers play with me',
    steps: [
      {
        title: 'How viewers join',
        text: 'Choose the word that viewers write to join, and how many play at once.',
        selector: '[data-queue-settings]',
        route: 'viewer-game-queue',
      },
      {
        title: 'Who plays next',
        text: 'Open the queue here. Viewers who join stand in line, and you call the next ones.',
        selector: '#gameQueueCard',
        route: 'viewer-game-queue',
      },
    ],
  },
  {
    id: 'voice',
    title: 'Choose my Tavrin’s voice',
    steps: [
      {
        title: 'Choose a voice',
        text: 'This is the voice that reads your chat and thanks your supporters.',
        selector: '#tavrinVoiceControls select',
        route: 'tavrin-voice',
        advanceOn: 'change',
      },
      {
        title: 'Listen to it',
        text: 'Only you hear this sample.',
        selector: '#tavrinVoiceControls button',
        route: 'tavrin-voice',
      },
      {
        title: 'Choose where you hear it',
        text: 'If your streaming software captures only one output, choose that one here.',
        selector: '#ttsOutputMode',
        route: 'tavrin-voice',
      },
    ],
    checks: ['You heard the sample where you expected it', 'Viewers hear it only if you want them to'],
  },
  {
    id: 'giveaways',
    title: 'Run a giveaway',
    steps: [
      {
        title: 'Name the prize',
        text: 'Write what can be won, and the word that viewers write to enter.',
        selector: '[data-tool="giveaway"]',
        route: 'live',
      },
      {
        title: 'See what viewers see',
        text: 'The banner and the winner stand here on your canvas. Give them a place and a look.',
        selector: '#overlayDesignCanvas',
        route: 'overlay-editor',
      },
    ],
  },
  {
    id: 'connections',
    title: 'Connect my platforms',
    steps: [
      {
        title: 'This computer',
        text: 'Connect the computer to your QIV account once. Your browser opens for that.',
        selector: '#syncAccountButton',
        route: 'connections',
      },
      {
        title: 'Your platforms',
        text: 'Connect only the platforms you use. Their buttons lead to the sign-in of each.',
        selector: '#platformsCard',
        route: 'connections',
      },
      {
        title: 'If something doesn’t come through',
        text: 'This check names what is wrong and what to press.',
        selector: '#diagnosticsButton',
        route: 'connections',
      },
    ],
  },
]
