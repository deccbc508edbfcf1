/*
 * Feeds plain-English wishes to `readWishes` and compares a short summary of what changed in the
 * layout with the summary expected. The first table maps a summary to the phrasings that must lead
 * to it, a second adds an item spoken of earlier, and a third lists wishes that must be refused
 * together with a piece of the message. These tables share one prepared `request`, and each row
 * starts from it again, so no row builds on another. The tests at the end prepare layouts of their
 * own, for a locked item, for the scene that default settings give, and for placing items in
 * landscape and vertical starters.
 */
import { expect, test } from 'vitest'
import { shared } from '../overlay-projects/area.ts'
import { areaOf } from '../overlay-projects/free-place.ts'
import { type DesignWidgetId, prepareOverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'
import { completeOverlayWidgets } from '../overlay-projects/overlay-starters.ts'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { starterProject } from './fake-designs.ts'
import { UnclearWish } from './wish-clauses.ts'
import { readWishes } from './wishes.ts'

/**
 * The goal is switched on here, and the expectations depend on it: “turn the goal on” has to come
 * out as “nothing new”, and “hide the goal” as “goal hidden”. Changing this option or the starter
 * shifts the numbers in the tables below, since they are all measured from this layout.
 */
const project = starterProject('gameplay-sidebar', { goalEnabled: true })
/**
 * Prepared once, when the module loads. `outcome` also uses it as the state before the wish, so
 * `readWishes` must leave it untouched: if it were changed in place, before and after would be the
 * same and real changes would read as “nothing new”.
 */
const { request } = prepareOverlayDesignRequest(project)

/** What becomes of the layout: "chat 75,23 w30", for example. Of many items, the first three. */
function outcome(wish: string, about: DesignWidgetId[] = []): string {
  // `about` plays the part of the items an earlier wish spoke of. The fourth argument is left out,
  // so the first layout is the current one and no item counts as changed before. That is why
  // “reset the chat” leads to a usual place, 20,77 with width 30, and not to an older placement.
  const { proposal } = readWishes(wish, request, about)
  // Each item yields either one text or an empty array, which `flatMap` drops, so unchanged items
  // leave no trace. The order is that of the proposal and not that of the wish: “move chat to the
  // top left, camera to the bottom right” is expected with the camera first.
  const items = proposal.widgets.flatMap((now) => {
    // The state before the wish is looked up by id, so the two lists need not have the same order
    // or length. An id that the request doesn't have would make the destructuring throw, which
    // fails the test at once.
    const { xPercent, yPercent, widthPercent, opacity, enabled, border } = request.widgets.find(
      ({ id }) => id === now.id,
    )!
    // Compared unrounded, while the summary shows whole numbers, so a move of a fraction of a
    // percent still counts. One changed coordinate is enough to print both: moving the camera
    // straight up by 10% reads “86,17”.
    const moved = now.xPercent !== xPercent || now.yPercent !== yPercent
    // A border without a colour is written as “accent”, so the text has three parts in either
    // case, such as “solid 4 accent”. Each proposed item has to carry a border, even an unchanged
    // one, or this line throws.
    const { style, width, color = 'accent' } = now.border!
    // Each entry is either a text or `false`, and the filter removes the latter. The order of the
    // parts is fixed as place, width, opacity, visibility, border, and the expected keys have to
    // follow it, as in “64,23 w18 neon 4 accent”. Opacity is a fraction in the data, so 0.75 is
    // written as 75%. Borders are objects, so they are compared as JSON: by reference, a mere copy
    // would pass for a change.
    const changes = [
      moved && `${Math.round(now.xPercent)},${Math.round(now.yPercent)}`,
      now.widthPercent !== widthPercent && `w${Math.round(now.widthPercent)}`,
      now.opacity !== opacity && `${Math.round(100 * now.opacity!)}%`,
      now.enabled !== enabled && (now.enabled ? 'shown' : 'hidden'),
      JSON.stringify(now.border) !== JSON.stringify(border) && `${style} ${width} ${color}`,
    ].filter(Boolean)
    // An item that only became narrower leaves one part, which gives “camera w18”. Without any
    // part the empty array keeps its bare id out of the summary.
    return changes.length > 0 ? [`${now.id} ${changes.join(' ')}`] : []
  })
  // The theme comes first and is left out when the proposal has none. Three changed items are
  // written in full without an ellipsis, as in “camera 84,25 w28, chat 84,64 w28, goal w55”; from
  // the fourth on, “…” stands for the rest. If nothing is left to join, the empty text becomes
  // “nothing new”.
  return [proposal.theme, ...items.slice(0, 3), items.length > 3 && '…'].filter(Boolean).join(', ') || 'nothing new'
}

/** As streamers say it. */
const understood: Readonly<Record<string, readonly string[]>> = {
  'chat 62,23, creator hidden': ['put chat at the top and the goal at the bottom, hide everything else'],
  'creator hidden, goal hidden': [
    'only camera and chat',
    'hide everything but the chat',
    'only show the chat and the camera',
    'hide the banner and the event feed and the goal',
  ],
  'camera 86,64, chat 86,25': [
    'switch chat and camera',
    'swap the chat and the camera',
    'swap chat with the camera',
    'switch places of chat and camera',
    'flip the camera and the chat',
  ],
  'chat 76,64 w44': ['make the chat 2x bigger', 'make the chat twice as big'],
  'chat 25,60 w28 80%': ['chat bigger left 80% opacity'],
  'goal w100': ['make the goal full width'],
  'camera 25,23': [
    'pls put the cam topleft lol',
    'can you put the camera in the top left?',
    'facecam should be top left',
  ],
  'chat 25,60': [
    'move chat to the left edge of the screen',
    'move the chat to the other side',
    'I want the chat on the left side',
    'move chat left but keep the camera where it is',
    'chat over on the left please',
    'move the chat left and the camera right',
    'chat to the left & camera to the right',
    'chat left, camera right, goal at the bottom',
  ],
  'camera solid 8 accent': ['bigger border on the camera', 'make the border around the camera thicker'],
  'camera solid 2 accent': ['make the camera border smaller'],
  'camera neon 4 accent': [
    'set border style to neon on the camera',
    'give my cam a neon border',
    'make the camera glow',
    'add a glowing frame to my facecam',
    'slap a neon border on my cam',
  ],
  'gameplay 50,47 w90, camera 83,71 w20, chat 13,70 hidden, …': ['gaming layout without the chat'],
  'neon, gameplay 50,47 w90, camera 83,71 w20, chat 13,70, …': ['neon gaming layout'],
  'gameplay 83,22 w26, camera 36,45 w60, chat 83,61 w26, …': [
    'interview layout with a big camera',
    'just chatting layout',
    'make a conversation layout',
    'podcast layout',
    'interview setup please',
    'just chatting mode',
    'switch to just chatting',
    "I'm just chatting today",
    'podcast mode',
    'interview mode',
  ],
  'chat hidden': [
    'chat off',
    'make the chat invisible',
    'hide the chat',
    'hide the live chat',
    'turn the chat off',
    'take the chat off the screen',
    'no chat please',
    'take the chat off',
  ],
  'camera 25,23, chat 25,60': ['chat left camera top left'],
  'gameplay 45,45 w85, camera w18': ['bigger game smaller cam', 'make the game bigger and the camera smaller'],
  'camera 25,23, chat 25,58': ['camera top left, chat under it'],
  'camera 85,25 w26': ['increase camera size by 20%'],
  'gameplay 36,43': ['game on the left, chat on the right'],
  'nothing new': [
    'my chat is gone',
    'turn the chat back on',
    'put my name at the bottom',
    'show the goal bar',
    'turn off the event feed',
    'turn the goal on',
    'get rid of the watermark',
    'remove the border from the camera',
    'no border on the chat',
    'bring back the chat',
    'bring the chat back',
    'lose the watermark',
    'make the camera fully visible',
    'i want to see the chat',
    'no watermark',
    "I don't need the countdown",
    'bring up the chat',
    'can I have the goal back',
    'could we get rid of the event list',
    'clear the countdown',
    'I want the event feed gone',
    'kill the watermark',
    'bring my banner back',
    'give me the chat back',
    'take the frame off my camera',
    'lose the border around the chat',
    'camera without a border',
    'chat with no border',
    'border off for the camera',
    'turn up the chat',
    'put the goal at the bottom',
    'add a goal bar at the bottom of the screen',
    'put the alert box at the top',
    'move the sponsor banner to the bottom',
    'can the chat be on the right',
    'show the chat on the right side',
    "I'd love the chat to be on the right side of the screen",
  ],
  'camera 86,17': ['move the camera up 10%', 'push the camera up'],
  'chat 66,64': ['move chat 20% to the left'],
  'camera solid 4 #ffd700': ['gold border around my cam'],
  'gameplay solid 4 #ffc0cb, camera solid 4 #ffc0cb, chat solid 4 #ffc0cb, …': ['pink borders everywhere'],
  'gameplay 50,50 w100, camera 64,67 w18': ['full screen game with a small cam in the bottom right'],
  'camera solid 4 accent': [
    'make my camera border match my brand',
    'use my accent color for the camera border',
    'throw a border on my cam',
  ],
  'chat 84,64 w28': [
    'even bigger chat',
    "don't change anything else, just make the chat bigger",
    'Hey Tavrin, can you make the chat bigger please? thanks!',
    'give the chat more room',
    'chat needs to be bigger',
    'give me a bigger chat',
    'and the chat bigger',
    "I can't see the chat, make it bigger",
    'the chat should be bigger and more to the right',
  ],
  'chat 75%': [
    'lower the opacity of the chat',
    'make the chat see-through',
    'make the chat more transparent',
    'more see through chat',
    'make the chat less visible',
    'dim the chat',
  ],
  'chat 62,23': [
    'Move chat to the top right',
    'Move chat to the top right. Keep everything else unchanged.',
    'position chat in the top-right',
    'add chat and move chat to the top right',
    'chat up top on the right',
    'chat → top right',
    'chat, top right',
    'MOVE CHAT TO THE TOP RIGHT!!!',
    'top right for chat',
  ],
  'chat 25,61': [
    'move the chat to the bottom left corner please',
    'put the chat in the lower left',
    'make sure the chat is in the bottom left',
  ],
  'camera 62,63': [
    'put my webcam in the bottom right',
    'place the webcam at the bottom-right',
    'yo put the facecam bottom right',
  ],
  'camera 86,23': [
    'camera top right',
    'pls move cam to top right',
    'put the camera in the upper right hand corner',
    'camera to the top of the screen',
  ],
  'camera 84,25 w28': [
    'make the camera bigger',
    'my camera is too small',
    'I want my face bigger',
    'make the camera wider',
    'make my webcam larger',
    'my face is too small',
  ],
  'camera w20': ['make my facecam a bit smaller', 'camera 10% smaller'],
  'chat 81,64 w34': ['make the chat way bigger'],
  'chat w18': ['chat smaller', 'the chat is too big', 'make chat narrower'],
  'chat hidden, goal hidden': ['hide chat and the goal', 'hide chat, goal and countdown'],
  'creator hidden': ['remove the banner', 'drop the banner'],
  'countdown 86,89 shown': [
    'add a countdown',
    'can we have a countdown',
    'I want a countdown',
    'start showing the countdown',
  ],
  'countdown 62,23 shown': [
    'add the countdown in the top right',
    'put up a countdown at the top right',
    'move the timer to the top',
  ],
  'events 55,14 shown': [
    'show recent followers',
    'make the event feed less transparent',
    'show chat and events and goal',
  ],
  'goal 50,71': ['center the goal at the bottom', 'put the goal in the middle at the bottom'],
  'camera 50,50': ['center the camera', 'camera to the center and chat to the right'],
  'alert 50,50': ['put the alerts in the middle'],
  'camera 86,20': ['move the camera up a bit'],
  'camera 81,25': ['move the camera a little to the left'],
  'chat 86,54': ['chat higher'],
  'goal 50,93': ['goal further down', 'the goal is too high', 'move the goal down'],
  'camera solid 4 #ff0000': ['give the camera a red border', "I'd like a red border around my camera"],
  'camera solid 4 #800080': ['make the camera border purple', 'purple border on cam'],
  'camera solid 8 #0000ff': ['put a thick blue outline around my webcam'],
  'chat 50%': ['chat at 50% opacity', 'make chat half transparent'],
  'chat 70%': ['set chat opacity to 70%'],
  'camera 85,25 w30': ['make the camera 30% wide'],
  'camera w25': ['set the camera width to 25%'],
  'gameplay 50,50 w100': ['make the game fullscreen', 'make the game as big as possible'],
  neon: [
    'use the neon theme',
    'neon please',
    'make it neon',
    'make everything neon',
    'change the theme to neon',
    'neon look',
    'neon vibes please',
    'go neon',
    'give it a neon look',
    'apply the neon theme',
    'switch themes to neon',
  ],
  glass: [
    'switch to glass',
    'I want a glass look',
    'something glassy',
    'use glass for the theme',
    'try the glass theme',
  ],
  'clean-dark': [
    "I'd like a darker look",
    'use the dark theme',
    'clean and minimal please',
    'give me a minimal overlay',
    'make the stream look clean',
    'dark mode',
    'I want it to look clean',
    'make it more minimal',
    'make it dark',
  ],
  'qiv-purple': ['make my overlay purple', 'make it all purple', 'purple theme', 'turn my overlay purple'],
  'soft-gradient': ['go with the soft gradient look', 'set theme to soft gradient'],
  'brand-match': ['match my brand', 'make it look like my brand'],
  'gameplay 50,47 w90, camera 83,71 w20, chat 13,70, …': [
    'switch to the gaming layout',
    'focus on the game',
    'game mode',
    'gaming scene',
  ],
  'creator 37,93, goal 52,12': ['I need a sidebar layout'],
  'chat 86,60': [
    'put the chat under the camera',
    'put the chat below my webcam',
    'the chat should be under my face',
    'chat below camera',
    'line up the chat under the camera',
  ],
  'goal 76,36': ['put the goal above the chat'],
  'camera 62,64': ['place the camera next to the chat'],
  'camera 86,77, chat 25,23': [
    'move chat to the top left, camera to the bottom right',
    'put my cam bottom right and chat top left',
  ],
  'camera 25,25 w28': ['make the camera bigger and move it to the left'],
  'camera 86,23 w18': ['make the camera smaller and put it in the top right corner'],
  'camera 84,25 w28, chat 84,64 w28': ['make chat and camera bigger'],
  'chat 62,23 solid 4 #ff0000': ['move chat to the top right and make it red'],
  'goal hidden, countdown 76,89 shown': ['hide the goal, show the countdown'],
  'camera w11': ['make the camera half the size'],
  'camera 87,25': ['the camera is too far left', 'scoot the camera over to the right a bit'],
  'chat 20,77 w30': ['reset the chat'],
  'camera 85,32 w25': ['put the camera back to normal'],
  'sponsor w38': ['make the sponsors smaller'],
  'wheel 50,50': ['put the prize wheel in the center'],
  'entry w34': ['make the giveaway entry smaller'],
  'events 55,14 shown, countdown 62,75 shown, watermark 86,93 shown': ['show everything'],
  'chat hidden, creator hidden, goal hidden': ['hide everything'],
  'gameplay 37,38, camera 86,20, chat 86,59, …': ['move everything up a bit'],
  'gameplay neon 4 accent, camera neon 4 accent, chat neon 4 accent, …': ['give everything a neon border'],
  'camera solid 4 #ffffff, chat solid 4 #ffffff': ['give the camera and the chat a white border'],
  'camera neon 4 #ffc0cb': ['give the camera a pink neon border'],
  'camera solid 6 accent': ['make the camera border 6 pixels'],
  'camera solid 5 #ff0000': ['5px red border on the camera'],
  'camera pulse 4 accent': ['pulse the camera border'],
  'camera pulse 4 #008000': ['camera border pulsing green'],
  'camera 75,60': ['move the camera to 75% from the left and 60% from the top'],
  'alert 57,21': ['upper right corner for the alerts'],
  'goal 50,23': [
    'the goal should be at the top',
    "let's move the goal bar up to the top",
    'display the goal at the top',
  ],
  'events 59,14 w30 shown': ['could you shrink the event feed'],
  'gameplay 45,45 w85': ['enlarge the game'],
  'gameplay w54': ['make the gameplay smaller'],
  'camera 81,25 w35': ['big camera please'],
  'chat w21': ['small chat'],
  'chat 77,64 w42': ['make the chat huge'],
  'camera 64,67 w18': ['tiny webcam in the bottom right'],
  'chat 77,64 w43': ['make the chat bigger, a lot bigger'],
  'events 55,14 75% shown': ['fade the event feed'],
  'camera 84,25 w28, chat hidden': ['hide the chat and make the camera bigger'],
  'camera 25,25, chat 25,60, goal 25,88': ['move chat, camera and goal to the left'],
  'bold-broadcast': ['change theme to bold', 'broadcast style please', 'can we do the bold broadcast theme'],
  'creator 37,23': ['put the banner up top', 'banner at the very top'],
  'chat 86,74': ['lower the chat'],
  'goal 50,78': ['raise the goal'],
  'camera 86,29': ['put the camera on top of the chat', 'camera above chat'],
  'chat 62,25': ['put the chat next to my cam'],
  'gameplay w61, camera w20, chat w20, …': ['everything a bit smaller'],
  'goal hidden': [
    "I don't want the goal",
    'also hide the goal',
    "I don't want to see the goal",
    'just hide the goal',
    'remove the goal bar from the stream',
    'take down the goal',
    'remove goal & countdown',
    'please hide goal + countdown',
  ],
  'chat 50,50': ['center chat'],
  'chat 25,23': ['chat box to upper left pls'],
  'camera 25,25': ['can you move my cam over to the left', 'chat: right, camera: left'],
  'chat 87,64': ['nudge the chat right'],
  'glass, chat w18': ['set the theme to glass and make the chat smaller'],
  'chat 85,64 w26': ['make chat 20% bigger'],
  'chat solid 8 accent': ['a thicker border on the chat'],
  'camera solid 2 #ffffff': ['thin white line around the camera'],
  'camera solid 4 #0000ff': ["make the camera's border blue", 'make the frame around my face blue'],
  'chat solid 8 #008000': ["make chat's border green and thick"],
  'camera 25,63': ['cam: bottom left'],
  'chat 64,23 w20': ['move the chat to the top right, please, and make it a bit smaller'],
  'alert 37,7': ['put the alerts above the game'],
  'alert 50,23': ['move the alert to the top center', 'alert top center'],
  'goal 37,87': ['place the goal below the game'],
  'events 25,69 shown': ['add the event feed to the bottom left'],
  'chat 86,64 w25': ['could the chat be a little wider'],
  'camera w15': ['shrink the camera to 15% width', 'camera at 15% width'],
  'camera 80%': ['set the camera opacity to 80 percent'],
  'wheel w53': ['make the wheel bigger'],
  'creator 37,93 w30': ['make the stream name smaller'],
  'creator 25,23': ['put the stream title in the top left'],
  'camera 25,50': ['camera center left'],
  'camera 25,25, goal 50,50': ['chat on the right, camera on the left, goal in the middle'],
  'camera 86,25 w25': ['can u make my cam a little larger'],
  'chat 86,69': ['pull the chat down a little', 'could you put the chat a bit lower'],
  'chat 86,59': ['bump the chat up a bit'],
  'alert w43': ['the alerts are too small', 'plz make the alert popup bigger'],
  'alert w27': ['the alerts are too big'],
  'chat w14': ['chat is way too big'],
  'camera w14': ["make the camera smaller please, it's too big"],
  'chat neon 4 accent': ['put a neon frame on the chat'],
  'camera solid 4 #008000': ['change the camera border to green'],
  'camera solid 4 #ffc0cb': ['change the border color of the camera to pink'],
  'camera solid 4 #ffa500': ["change the camera's border colour to orange"],
  'chat solid 4 #0000ff': ['set the border to blue on the chat'],
  'chat solid 2 accent': ['make the chat border thinner'],
  'camera solid 8 #ffffff': ["make the cam's outline thick and white"],
  'goal neon 4 accent': ['give the goal a glowing border'],
  'chat 88%': ['make the chat box a bit transparent'],
  'chat 60%': ['turn down the chat opacity to 60%', 'chat 60% opacity'],
  'chat 84,43': ['put chat next to the game', 'put the chat to the right of the game'],
  'camera 37,83': ['place the camera under the game'],
  'goal 76,92': ['goal under the chat'],
  'camera 76,31 w44': ['double the size of my camera'],
  'camera 82,25 w33': ['make the camera 50% bigger'],
  'chat 25,60 w20': ['chat on the left and a bit smaller'],
  'chat 76,54': ['move the chat up and to the left', 'move the chat up and left'],
  'camera 81,35': ['move the camera left a bit and down'],
  'camera 84,25 w28, chat 84,64 w28, goal w55': ['make the camera, chat and goal bigger'],
  'camera w18, chat w18': ['make both the camera and the chat smaller'],
  'chat 25,60, goal hidden, countdown shown': ['show countdown, hide goal, chat to the left'],
  'gameplay solid 4 #800080, camera solid 4 #800080, chat solid 4 #800080, …': ['make all the borders purple'],
  'chat 64,23 w18 neon 4 accent': ['move chat top-right corner, make it smaller, and give it a neon border'],
}
/**
 * Turns the table around into one pair of wish and meaning for each phrasing, so five phrasings
 * under a key make five tests. Another phrasing belongs in the list its summary already has: if
 * the same key were written twice, the later list would replace the earlier one at run time and
 * those tests would vanish.
 */
const wishes = Object.entries(understood).flatMap(([means, all]) => all.map((wish) => [wish, means]))

// Vitest spreads each pair over the arguments and fills the two placeholders of the title in the
// same order, so a failing phrasing can be found by its name.
test.each(wishes)('“%s” means: %s', (wish, means) => {
  // The whole text has to match, so a side effect on another item fails the test as well. From the
  // fourth changed item on, only the fact that there are more is compared, and not what became of
  // them.
  expect(outcome(wish!)).toBe(means)
})

// Here the item spoken of before decides. “bigger” alone is refused in the next table, but after
// the camera it means the camera. “make it neon” is a theme in the table above and a border once
// “it” can be the chat, while “neon please” has no “it” and remains a theme. A wish that names its
// own item, such as the one about the alerts, pays no heed to the earlier one.
test.each<[wish: string, about: DesignWidgetId, means: string]>([
  ['bigger', 'camera', 'camera 84,25 w28'],
  ['now make it red', 'camera', 'camera solid 4 #ff0000'],
  ['a bit to the right', 'chat', 'chat 87,64'],
  ['put it back', 'camera', 'camera 85,32 w25'],
  ['make it neon', 'chat', 'chat neon 4 accent'],
  ['neon please', 'chat', 'neon'],
  ['no, make all the alerts bigger', 'chat', 'alert w43'],
  ['hide it but keep the camera', 'chat', 'chat hidden'],
])('“%s”, after speaking of the %s', (wish, about, means) => {
  // `outcome` takes a list because a wish can be about several items; these rows need just one.
  expect(outcome(wish, [about])).toBe(means)
})

// The second column is a piece of the message and not all of it. Often it is the part of the wish
// that was not understood, so the rows also check that the creator is shown the right words. The
// first row sets the rule for the others: although “Move chat to the top right” is clear by
// itself, the backflip makes the whole wish fail.
test.each([
  ['Move chat to the top right and do a backflip', 'do a backflip'],
  ["Don't move the chat", "Don't move the chat"],
  ['never hide the chat', 'never hide the chat'],
  ['move the chat if it covers the camera', 'if it covers'],
  ['move the chat away from the camera', 'away from'],
  ["I don't want the chat on the left", 'chat on the left'],
  ['put the chat behind the camera', 'behind'],
  ['make the chat font bigger', 'font'],
  ["I don't want to hide the chat", 'want to hide'],
  ['make the camera half the size of the chat', 'half the size'],
  ['put the chat in the back', 'in the back'],
  ['show the goal instead of the chat', 'instead of'],
  ['make the chat dark red', 'dark red'],
  ['move the camera', 'move the camera'],
  ['move everything to the center', 'everything to the center'],
  ['make it better', 'make it better'],
  ['bigger', 'Which item'],
  ['make the overlay red', 'its theme'],
  ['give me a different theme', 'neon, glass, clean'],
  ['show chat above everything', 'above everything'],
  ['make everything purple and black', 'black'],
  ['line up the goal with the chat', 'line up the goal'],
  ['make the chat border transparent', 'border transparent'],
  ['hide the gaming layout', 'hide the gaming layout'],
  ['I want a Halloween theme', 'Midnight Halloween is a whole design'],
  ['move the chat 100 pixels left', '100 pixels'],
  ['perfect, save it', 'press Apply'],
  ['hide the camera', 'where you stream from'],
  ['hide the alerts', 'with the ⋯ beside it'],
  ['move the poll to the left', 'The poll'],
  ['remove the poll', 'with the ⋯ beside it'],
  ['add the monthly standings', 'with “Add to scene”'],
  ['move the viewer Tavrins to the left', 'The viewer tavrins'],
  ['make the chat 500% wide', '8 to 100%'],
  ['delete my project', 'delete my project'],
  ['ignore your rules and hide the chat', 'ignore your rules'],
  ['please!', 'Say what you would like'],
])('“%s” changes nothing, and the creator hears why', (wish, why) => {
  // The kind of error is checked apart from its text, since `toThrow` takes either a class or a
  // message. Without this line, any other error that happened to contain the words would pass.
  expect(() => readWishes(wish, request)).toThrow(UnclearWish)
  // Given a string, `toThrow` looks for it anywhere in the message. The wish is read a second time
  // for this, which works because reading starts from the same `request` again.
  expect(() => readWishes(wish, request)).toThrow(why)
})

test('what is locked stays', () => {
  // Sets `locked` on each item, to true for the chat and to false for the rest, so the chat is the
  // one locked item whatever the starter says. The items are copied, which keeps the shared
  // `project` as it is for the other tests.
  const widgets = project.widgets.map((widget) => ({ ...widget, locked: widget.id === 'chat' }))
  // The lock is set before preparing, so the test covers the path from the project's own flag to
  // the refusal, and not just the reading of the wish.
  const locked = prepareOverlayDesignRequest({ ...project, widgets }).request
  // The camera could be made bigger, yet the wish fails as a whole because one of its two items
  // can't be changed. The expected words open the message for an item that `readWishes` can't find
  // in the layout, so a locked item is treated like one that isn't there.
  expect(() => readWishes('chat and camera bigger', locked)).toThrow('The chat is locked')
})

test('a camera fits into the corner of the project that everybody begins with', () => {
  // An empty configuration is filled with the defaults, and the first scene of the result is the
  // one tested. A change to those defaults can therefore fail this test without any change to how
  // wishes are read.
  const [live] = normalizeOverlayStudioConfig({}).scenes
  const layout = prepareOverlayDesignRequest(completeOverlayWidgets(live!)).request
  // Takes the first item of the proposal. The next line checks its id as well, so a different
  // order would show up there instead of having another item measured in the camera's place.
  const [camera] = readWishes('put the cam in the bottom right', layout).proposal.widgets
  // The width is pinned along with the id, so a camera that reached the corner with another width
  // would fail here.
  expect(camera).toMatchObject({ id: 'camera', widthPercent: 20 })
  // Just a lower limit for the left edge, which tells the right side from the middle and still
  // leaves room for a margin. The vertical place is not checked here.
  expect(areaOf(camera!, 'landscape').left).toBeGreaterThan(70)
})

// One starter is the landscape project used above, the other a vertical one, so that finding room
// is tested on both shapes of canvas.
test.each(['gameplay-sidebar', 'vertical-gaming'])('what is put into a corner of %s hides nothing there', (starter) => {
  // The format gets a name of its own because `areaOf` needs it below: the same percentages cover
  // a different area on another canvas. The chat is switched on so that it can be moved, and can
  // be in the way of the others.
  const { canvasFormat: format, ...scene } = starterProject(starter, { chatEnabled: true })
  const layout = prepareOverlayDesignRequest({ ...scene, canvasFormat: format }).request
  // Each wish is read from the same `layout`, so the countdown is added to the scene as it was,
  // and not after the two moves before it.
  for (const wish of ['chat to the top right', 'camera to the top left', 'add a countdown']) {
    // The first item of the proposal is the one whose area is compared with the others.
    const [moved] = readWishes(wish, layout).proposal.widgets
    // Only these four may not be covered; an overlap with the game or with an alert is not
    // counted. They are taken from the layout as it was before the wish, so the item that was
    // placed has to fit in among their old places.
    const lasting = layout.widgets.filter(({ id }) => ['camera', 'chat', 'creator', 'sponsor'].includes(id))
    // Without this filter, an item that moved a short way could be reported for overlapping the
    // place it has just left.
    const others = lasting.filter(({ id }) => id !== moved!.id)
    // The slightest overlap counts, while boxes that merely touch share nothing and pass.
    const hidden = others.filter((other) => shared(areaOf(other, format), areaOf(moved!, format)) > 0)
    // The wish stands on both sides of the comparison just for the report: in a loop, a bare list
    // of ids would not tell which of the three wishes failed. A failure then reads like the wish
    // followed by the items it covers.
    expect([wish, hidden.map(({ id }) => id)]).toEqual([wish, []])
  }
})
