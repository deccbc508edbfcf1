/*
 * Starts a virtual X screen, sets up the streaming software feature on a fake core and drives it
 * through its bridge, first with a key listener and then with OBS itself. Answers are printed
 * rather than compared, so whoever runs it has to read them; a step that throws ends the run. The
 * screen has to come first, because its number goes into DISPLAY, which the later programs
 * inherit. At the end the programs are stopped and the temporary folder is removed.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { createFakeCore } from '../app/src/base/core/main/fake-core.ts'
import { streamingSoftwareBridge as table } from '../app/src/evening/streaming-software/bridge.ts'
import { startStreamingSoftware } from '../app/src/evening/streaming-software/main/index.ts'
import { untilWorks } from '../packages/chromium-shell/src/until-works.ts'
import { end, freePort } from './launch.ts'

/**
 * Tries scenes, the replay buffer and the clip shortcut on a real OBS Studio and a real keyboard event, on a screen that
 * nobody sees: `npm run script try-obs.ts`. On Debian it needs the packages obs-studio, xvfb, xdotool and x11-utils.
 */

const PASSWORD = 'correct horse'
const SHORTCUT = 'Ctrl+Alt+K'
/**
 * The last name goes beyond ASCII, and tryObs switches to it, so such names are tried on the way
 * to OBS and back.
 */
const SCENES = ['Game', 'Be right back', 'Über uns 🎮']

const home = await mkdtemp(join(tmpdir(), 'qiv-obs-'))
/**
 * Chosen before OBS runs, because the same number goes into its settings file and into the
 * feature's own settings.
 */
const port = await freePort()

/** OBS as a creator has it who switched on its WebSocket server and its replay buffer. */
async function writeObsSettings(): Promise<void> {
  // The programs get home as XDG_CONFIG_HOME, and OBS looks for its folder "obs-studio" below
  // that, not in the user's own settings.
  const settings = join(home, 'obs-studio')
  const profile = join(settings, 'basic', 'profiles', 'Untitled')
  const scenes = join(settings, 'basic', 'scenes')
  for (const folder of [profile, scenes]) await mkdir(folder, { recursive: true })
  const link = ['ServerEnabled=true', `ServerPort=${port}`, 'AuthRequired=true', `ServerPassword=${PASSWORD}`]
  const general = ['[General]', 'FirstRun=true', '[OBSWebSocket]', 'FirstLoad=false', ...link]
  await writeFile(join(settings, 'global.ini'), general.join('\n'))
  // Replays land in home as well, where tryObs looks for them and the cleanup removes them.
  const output = ['[Output]', 'Mode=Simple', '[SimpleOutput]', `FilePath=${home}`, 'RecRB=true', 'RecRBTime=5']
  // Without a key for it, OBS doesn't start its replay buffer.
  const keys = ['[Hotkeys]', 'ReplayBuffer={"ReplayBuffer.Save":[{"key":"OBS_KEY_F9"}]}']
  await writeFile(join(profile, 'basic.ini'), ['[General]', 'Name=Untitled', ...output, ...keys].join('\n'))
  const named = SCENES.map((name) => ({ id: 'scene', name, settings: {} }))
  const order = SCENES.map((name) => ({ name }))
  const collection = { name: 'Untitled', current_scene: SCENES[0], scene_order: order, sources: named }
  await writeFile(join(scenes, 'Untitled.json'), JSON.stringify(collection))
}

const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x800x24', '-nolisten', 'tcp'], {
  stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
})
/**
 * Xvfb picks a free display and writes its number to descriptor 3 once it takes connections.
 * Waiting for that gives both the number and the right moment: "99" and a line break become ":99".
 */
const [display] = await once(screen.stdio[3]!, 'data')
process.env.DISPLAY = `:${String(display).trim()}`
const programs = [screen]

function start(program: string, ...words: string[]) {
  const started = spawn(program, words, {
    env: { ...process.env, XDG_CONFIG_HOME: home, LIBGL_ALWAYS_SOFTWARE: '1' },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  programs.push(started)
  // Output that nobody reads would fill the pipe and block the program. A listener added right
  // after start returns still gets everything, since data flows only after the current code has
  // run.
  started.stdout.resume()
  return started
}

function tell(what: string, said: unknown): void {
  console.log(`${what}:`, said)
}

const core = await createFakeCore()
const { obs } = startStreamingSoftware(core, { reports: { record() {} } })

async function tryShortcut(): Promise<void> {
  await core.ask(table.saveClipSettings, { program: 'Studio', hotkey: SHORTCUT })
  const listener = start('xev', '-event', 'keyboard', '-geometry', '1280x800+0+0')
  let heard = ''
  listener.stdout.setEncoding('utf8').on('data', (words: string) => {
    heard += words
  })
  // The listener's window may not be up at the first press, so the clip is asked for again until a
  // key arrives. Emptying the text before each press keeps keys that were already looked at from
  // counting again.
  const keys = await untilWorks('The shortcut', async () => {
    heard = ''
    await core.ask(table.createClip)
    // One event of xev covers several lines: "m" finds KeyPress at the start of any line, and "s"
    // lets the match run on to the keysym. From "(keysym 0xffe3, Control_L)" it takes Control_L.
    const pressed = [...heard.matchAll(/^KeyPress.*?keysym \w+, (\w+)/gms)].map(([, key]) => key)
    return pressed.length > 0 ? pressed : undefined
  })
  await end(listener)
  tell(`${SHORTCUT} reaches a program as`, keys.join(' '))
}

async function tryObs(): Promise<void> {
  await writeObsSettings()
  start('obs', '--multi')
  await core.ask(table.saveObsSettings, { port, password: PASSWORD })
  tell('OBS', await untilWorks('OBS', () => core.ask(table.testObs)))
  tell('Scenes', await core.ask(table.obsScenes))
  // The second scene doesn't exist. Its refusal is turned into text, so the run goes on.
  for (const scene of [SCENES[2]!, 'No such scene']) {
    const said = core.ask(table.setObsScene, scene).then(
      ({ message }) => message,
      (error) => `refused, "${error.message}"`,
    )
    tell(`Switch to ${scene}`, await said)
  }
  tell('Scenes', await core.ask(table.obsScenes))
  // This has to come before StartReplayBuffer below, as it shows the answer while no replay is
  // being kept.
  tell('Clip without a replay buffer', await core.ask(table.createClip))
  const colour = { sceneName: SCENES[0], inputName: 'Colour', inputKind: 'color_source_v3' }
  await obs.request('CreateInput', colour)
  await obs.request('StartReplayBuffer')
  // Gives the buffer, set to 5 seconds in basic.ini, something to save.
  await wait(2000)
  tell('Clip', await core.ask(table.createClip))
  const saved = async () => (await readdir(home)).find((name) => name.startsWith('Replay'))
  tell('The replay', await untilWorks('The replay', saved))
  // Comes last, since it replaces the password that the steps above need.
  await core.ask(table.saveObsSettings, { port, password: 'wrong' })
  tell('With a wrong password', await core.ask(table.testObs).catch((error) => error.message))
}

try {
  await tryShortcut()
  await tryObs()
} finally {
  // Xvfb was started first and so ends last, after the programs that draw on it. OBS must be gone
  // before its folder is removed.
  for (const program of programs.reverse()) await end(program)
  await rm(home, { recursive: true, force: true, maxRetries: 3 })
}
