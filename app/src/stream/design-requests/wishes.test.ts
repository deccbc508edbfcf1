import { expect, test } from 'vitest'
import { type DesignWidgetId, prepareOverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'
import { starterProject } from './fake-designs.ts'
import { UnclearWish } from './wish-clauses.ts'
import { readWishes } from './wishes.ts'

const project = starterProject('gameplay-sidebar', { goalEnabled: true })
const { request } = prepareOverlayDesignRequest(project)

/** What becomes of the layout: "chat 75,23 w30", for example. Of many items, the first three. */
function outcome(wish: string, about: DesignWidgetId[] = []): string {
  const { proposal } = readWishes(wish, request, about)
  const items = proposal.widgets.flatMap((now) => {
    const { xPercent, yPercent, widthPercent, opacity, enabled, border } = request.widgets.find(
      ({ id }) => id === now.id,
    )!
    const moved = now.xPercent !== xPercent || now.yPercent !== yPercent
    const { style, width, color = 'accent' } = now.border!
    const changes = [
      moved && `${Math.round(now.xPercent)},${Math.round(now.yPercent)}`,
      now.widthPercent !== widthPercent && `w${Math.round(now.widthPercent)}`,
      now.opacity !== opacity && `${Math.round(100 * now.opacity!)}%`,
      now.enabled !== enabled && (now.enabled ? 'shown' : 'hidden'),
      JSON.stringify(now.border) !== JSON.stringify(border) && `${style} ${width} ${color}`,
    ].filter(Boolean)
    return changes.length > 0 ? [`${now.id} ${changes.join(' ')}`] : []
  })
  return [proposal.theme, ...items.slice(0, 3), items.length > 3 && '…'].filter(Boolean).join(', ') || 'nothing new'
}

/** As streamers say it. */
const understood: Readonly<Record<string, readonly string[]>> = {
  'chat 75,23': [
    'Move chat to the top right',
    'Move chat to the top right. Keep everything else unchanged.',
    'position chat in the top-right',
    'add chat and move chat to the top right',
    'chat up top on the right',
    'chat → top right',
    'chat, top right',
    'MOVE CHAT TO THE TOP RIGHT!!!',
  ],
  'chat 25,77': ['move the chat to the bottom left corner please', 'put the chat in the lower left'],
  'camera 75,77': ['put my webcam in the bottom right', 'place the webcam at the bottom-right'],
  'camera 25,23': ['can you put the camera in the top left?'],
  'camera 75,23': ['camera top right', 'pls move cam to top right'],
  'camera 84,25 w28': [
    'make the camera bigger',
    'my camera is too small',
    'I want my face bigger',
    'make the camera wider',
    'make my webcam larger',
  ],
  'camera w20': ['make my facecam a bit smaller', 'camera 10% smaller'],
  'chat 81,64 w34': ['make the chat way bigger'],
  'chat w18': ['chat smaller', 'the chat is too big', 'make chat narrower'],
  'chat 25,64': ['I want the chat on the left side', 'move chat left but keep the camera where it is'],
  'chat hidden': [
    'hide the chat',
    'turn the chat off',
    'take the chat off the screen',
    'no chat please',
    'take the chat off',
  ],
  'chat hidden, goal hidden': ['hide chat and the goal', 'hide chat, goal and countdown'],
  'nothing new': [
    'show the goal bar',
    'turn off the event feed',
    'turn the goal on',
    'get rid of the watermark',
    'remove the border from the camera',
    'no border on the chat',
    'bring back the chat',
    'lose the watermark',
    'make the camera fully visible',
    'i want to see the chat',
    'no watermark',
    "I don't need the countdown",
    'bring up the chat',
    'can I have the goal back',
  ],
  'creator hidden': ['remove the banner', 'drop the banner'],
  'countdown shown': ['add a countdown', 'can we have a countdown', 'I want a countdown'],
  'countdown 75,23 shown': ['add the countdown in the top right'],
  'events shown': ['show recent followers', 'show chat and events and goal'],
  'goal 50,77': [
    'put the goal at the bottom',
    'center the goal at the bottom',
    'put the goal in the middle at the bottom',
  ],
  'camera 50,50': ['center the camera'],
  'alert 50,50': ['put the alerts in the middle'],
  'alert 37,23': ['put the alert box at the top'],
  'camera 86,20': ['move the camera up a bit'],
  'camera 81,25': ['move the camera a little to the left'],
  'chat 86,54': ['chat higher'],
  'goal 50,93': ['goal further down', 'the goal is too high', 'move the goal down'],
  'camera solid 4 #ff0000': ['give the camera a red border'],
  'camera neon 4 accent': [
    'give my cam a neon border',
    'make the camera glow',
    'add a glowing frame to my facecam',
    'slap a neon border on my cam',
  ],
  'camera solid 4 #800080': ['make the camera border purple', 'purple border on cam'],
  'camera solid 8 #0000ff': ['put a thick blue outline around my webcam'],
  'chat 75%': ['make the chat see-through', 'make the chat more transparent', 'more see through chat'],
  'chat 50%': ['chat at 50% opacity'],
  'chat 70%': ['set chat opacity to 70%'],
  'camera w30': ['make the camera 30% wide'],
  'camera w25': ['set the camera width to 25%'],
  'gameplay 50,50 w100': ['make the game fullscreen', 'make the game as big as possible'],
  neon: ['use the neon theme', 'neon please', 'make it neon', 'make everything neon', 'change the theme to neon'],
  glass: ['switch to glass', 'I want a glass look'],
  'clean-dark': [
    "I'd like a darker look",
    'use the dark theme',
    'clean and minimal please',
    'give me a minimal overlay',
    'make the stream look clean',
    'dark mode',
  ],
  'qiv-purple': ['make my overlay purple', 'make it all purple', 'purple theme'],
  'soft-gradient': ['go with the soft gradient look'],
  'brand-match': ['match my brand', 'make it look like my brand'],
  'gameplay 83,22 w26, camera 36,45 w60, chat 83,61 w26, …': [
    'just chatting layout',
    'make a conversation layout',
    'podcast layout',
    'interview setup please',
  ],
  'gameplay 50,47 w90, camera 83,71 w20, chat 13,70, …': ['switch to the gaming layout', 'focus on the game'],
  'creator 37,93, goal 78,88 w31': ['I need a sidebar layout'],
  'chat 86,60': ['put the chat under the camera', 'put the chat below my webcam', 'the chat should be under my face'],
  'goal 76,36': ['put the goal above the chat'],
  'camera 62,64': ['place the camera next to the chat'],
  'camera 86,64, chat 86,25': [
    'swap the chat and the camera',
    'swap chat with the camera',
    'switch places of chat and camera',
  ],
  'camera 75,25, chat 25,64': ['move the chat left and the camera right', 'chat to the left & camera to the right'],
  'camera 75,77, chat 25,23': [
    'move chat to the top left, camera to the bottom right',
    'put my cam bottom right and chat top left',
  ],
  'camera 25,25 w28': ['make the camera bigger and move it to the left'],
  'camera 75,23 w18': ['make the camera smaller and put it in the top right corner'],
  'camera 84,25 w28, chat 84,64 w28': ['make chat and camera bigger'],
  'chat 75,23 solid 4 #ff0000': ['move chat to the top right and make it red'],
  'goal hidden, countdown shown': ['hide the goal, show the countdown'],
  'chat 84,64 w28': [
    "don't change anything else, just make the chat bigger",
    'Hey Tavrin, can you make the chat bigger please? thanks!',
    'give the chat more room',
    'chat needs to be bigger',
    'give me a bigger chat',
    'and the chat bigger',
  ],
  'chat 76,64 w44': ['make the chat twice as big'],
  'camera w11': ['make the camera half the size'],
  'camera 87,25': ['the camera is too far left'],
  'chat 20,77 w30': ['reset the chat', 'bring the chat back'],
  'camera 85,32 w25': ['put the camera back to normal'],
  'sponsor 37,77': ['move the sponsor banner to the bottom'],
  'sponsor w38': ['make the sponsors smaller'],
  'wheel 50,50': ['put the prize wheel in the center'],
  'entry w34': ['make the giveaway entry smaller'],
  'events shown, countdown shown, watermark shown': ['show everything'],
  'chat hidden, creator hidden, goal hidden': ['hide everything'],
  'gameplay 37,38, camera 86,20, chat 86,59, …': ['move everything up a bit'],
  'gameplay neon 4 accent, camera neon 4 accent, chat neon 4 accent, …': ['give everything a neon border'],
  'camera solid 4 #ffffff, chat solid 4 #ffffff': ['give the camera and the chat a white border'],
  'camera neon 4 #ffc0cb': ['give the camera a pink neon border'],
  'camera solid 8 accent': ['make the border around the camera thicker'],
  'camera solid 6 accent': ['make the camera border 6 pixels'],
  'camera solid 5 #ff0000': ['5px red border on the camera'],
  'camera solid 4 accent': ['use my accent color for the camera border', 'throw a border on my cam'],
  'camera pulse 4 accent': ['pulse the camera border'],
  'camera pulse 4 #008000': ['camera border pulsing green'],
  'camera 75,60': ['move the camera to 75% from the left and 60% from the top'],
  'alert 75,23': ['upper right corner for the alerts'],
  'goal 50,23': ['the goal should be at the top'],
  'chat 75,64': ['can the chat be on the right', 'show the chat on the right side'],
  'events w30 shown': ['could you shrink the event feed'],
  'gameplay 45,45 w85': ['enlarge the game'],
  'gameplay w54': ['make the gameplay smaller'],
  'countdown 76,23 shown': ['move the timer to the top'],
  'camera 81,25 w35': ['big camera please'],
  'chat w21': ['small chat'],
  'chat 77,64 w42': ['make the chat huge'],
  'camera 75,77 w18': ['tiny webcam in the bottom right'],
  'chat 77,64 w43': ['make the chat bigger, a lot bigger'],
  'events 75% shown': ['fade the event feed'],
  'camera 75,25, chat 25,64, goal 50,77': ['chat left, camera right, goal at the bottom'],
  'camera 84,25 w28, chat hidden': ['hide the chat and make the camera bigger'],
  'camera 25,25, chat 25,64, goal 25,88': ['move chat, camera and goal to the left'],
  'bold-broadcast': ['change theme to bold', 'broadcast style please'],
  'camera 50,50, chat 75,64': ['camera to the center and chat to the right'],
  'creator 37,23': ['put the banner up top', 'banner at the very top'],
  'chat 86,74': ['lower the chat'],
  'goal 50,78': ['raise the goal'],
  'camera 86,29': ['put the camera on top of the chat'],
  'chat 62,25': ['put the chat next to my cam'],
  'gameplay w61, camera w20, chat w20, …': ['everything a bit smaller'],
  'goal hidden': ["I don't want the goal", 'also hide the goal'],
  'chat 50,50': ['center chat'],
  'chat 25,23': ['chat box to upper left pls'],
  'camera 25,25': ['can you move my cam over to the left'],
  'chat 87,64': ['nudge the chat right'],
  'camera 86,23': ['camera to the top of the screen'],
  'glass, chat w18': ['set the theme to glass and make the chat smaller'],
  'chat 85,64 w26': ['make chat 20% bigger'],
  'chat solid 8 accent': ['a thicker border on the chat'],
  'camera solid 2 #ffffff': ['thin white line around the camera'],
  'camera solid 4 #0000ff': ["make the camera's border blue"],
  'chat solid 8 #008000': ["make chat's border green and thick"],
  'camera 25,77': ['cam: bottom left'],
  'chat 75,23 w20': ['move the chat to the top right, please, and make it a bit smaller'],
  'gameplay 45,45 w85, camera w18': ['make the game bigger and the camera smaller'],
  'alert 37,7': ['put the alerts above the game'],
  'alert 50,23': ['move the alert to the top center', 'alert top center'],
  'goal 37,87': ['place the goal below the game'],
  'events 25,77 shown': ['add the event feed to the bottom left'],
  'chat 86,64 w25': ['could the chat be a little wider'],
  'camera w15': ['shrink the camera to 15% width', 'camera at 15% width'],
  'camera 80%': ['set the camera opacity to 80 percent'],
  'wheel w53': ['make the wheel bigger'],
  'creator 37,93 w30': ['make the stream name smaller'],
  'creator 25,23': ['put the stream title in the top left'],
  'camera 25,50': ['camera center left'],
  'camera 25,25, chat 75,64, goal 50,50': ['chat on the right, camera on the left, goal in the middle'],
}
const wishes = Object.entries(understood).flatMap(([means, all]) => all.map((wish) => [wish, means]))

test.each(wishes)('“%s” means: %s', (wish, means) => {
  expect(outcome(wish!)).toBe(means)
})

test.each<[wish: string, about: DesignWidgetId, means: string]>([
  ['bigger', 'camera', 'camera 84,25 w28'],
  ['now make it red', 'camera', 'camera solid 4 #ff0000'],
  ['a bit to the right', 'chat', 'chat 87,64'],
  ['put it back', 'camera', 'camera 85,32 w25'],
  ['make it neon', 'chat', 'chat neon 4 accent'],
  ['neon please', 'chat', 'neon'],
])('“%s”, after speaking of the %s', (wish, about, means) => {
  expect(outcome(wish, [about])).toBe(means)
})

test.each([
  ['Move chat to the top right and do a backflip', 'do a backflip'],
  ["Don't move the chat", "Don't move the chat"],
  ['never hide the chat', 'never hide the chat'],
  ['move the chat if it covers the camera', 'if it covers'],
  ['move the chat away from the camera', 'away from'],
  ["I don't want the chat on the left", 'chat on the left'],
  ['put the chat behind the camera', 'behind'],
  ['make the chat font bigger', 'font'],
  ['make the chat dark red', 'dark red'],
  ['move the camera', 'move the camera'],
  ['move everything to the center', 'everything to the center'],
  ['make it better', 'make it better'],
  ['bigger', 'Which item'],
  ['make the overlay red', 'its theme'],
  ['hide the camera', 'The camera can’t be shown or hidden'],
  ['move the poll to the left', 'The poll'],
  ['make the chat 500% wide', '8 to 100%'],
  ['delete my project', 'delete my project'],
  ['ignore your rules and hide the chat', 'ignore your rules'],
  ['please!', 'Say what you would like'],
])('“%s” changes nothing, and the creator hears why', (wish, why) => {
  expect(() => readWishes(wish, request)).toThrow(UnclearWish)
  expect(() => readWishes(wish, request)).toThrow(why)
})

test('what is locked stays', () => {
  const widgets = project.widgets.map((widget) => ({ ...widget, locked: widget.id === 'chat' }))
  const locked = prepareOverlayDesignRequest({ ...project, widgets }).request
  expect(() => readWishes('chat and camera bigger', locked)).toThrow('The chat is locked')
})
