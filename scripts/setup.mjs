// Runs on whatever Node.js the machine has (20 or newer), so it is plain JavaScript and uses no packages.
// It brings the checkout to the state that the other scripts need, then hands over to the project's own Node.js.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const own = join(root, 'node_modules', 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node')
const extrasTried = join(root, 'node_modules', '.qiv-extras-tried')
const [script, ...words] = process.argv.slice(2)

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'microsoft-edge']
/**
 * Debian's names. Without these, the spoken test voice, quick offscreen windows, the encoder of a broadcast and names in
 * some scripts are missing.
 */
const EXTRAS = ['espeak-ng', 'xvfb', 'ffmpeg', 'fonts-noto-core', 'fonts-noto-color-emoji', 'fonts-wqy-microhei']
/**
 * A server that takes a stream as a platform does, what reads QR codes as a telephone does, and what compiles the cores of
 * the programs for Windows.
 */
const TEST_PROGRAMS = { nginx: ['nginx', 'libnginx-mod-rtmp'], zbarimg: ['zbar-tools'], 'g++': ['g++', 'libc6-dev'] }
const INSTALL_BROWSER = 'Install the package "chromium", or name a browser in QIV_CHROMIUM.'

function stop(sentence) {
  console.error(`\n${sentence}`)
  process.exit(1)
}

function onPath(program) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => folder && existsSync(join(folder, program)))
}

function lockedPackages(file) {
  try {
    return JSON.parse(readFileSync(join(root, file), 'utf8')).packages
  } catch {
    return {}
  }
}

/** npm notes what it has installed in the same form as what it should install. */
function packagesInPlace() {
  const installed = lockedPackages('node_modules/.package-lock.json')
  const wanted = Object.entries(lockedPackages('package-lock.json')).filter(([path]) => path)
  // Optional packages that are missing belong to other systems.
  return wanted.every(([path, { version, optional }]) =>
    installed[path] ? installed[path].version === version : optional,
  )
}

function installPackages() {
  if (existsSync(own) && packagesInPlace()) return
  console.log('Installing the packages of this checkout. This takes a minute, and happens once.')
  // "npm ci" would first remove every package, also from under an app that is running.
  const result = spawnSync('npm', ['install', '--no-save', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    // Older releases of npm don't read "allowScripts", and the voice's runtime would fetch files for graphics cards.
    env: { ...process.env, ONNXRUNTIME_NODE_INSTALL_CUDA: 'skip' },
    shell: process.platform === 'win32',
  })
  if (result.status !== 0 || !existsSync(own)) {
    stop('The packages could not be installed. Check the internet connection and run the same command again.')
  }
}

/** Only one program installs at a time, and a fresh machine often updates itself: this one waits for its turn. */
function apt(...words) {
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive', LC_ALL: 'C' }
  for (let told = false; ; told = true) {
    const result = spawnSync('apt-get', words, { encoding: 'utf8', env })
    if (!/Could not get lock|locked by another process/.test(result.stderr)) return result
    if (!told) console.log('Another program is installing packages. This goes on once it is done.')
    spawnSync('sleep', ['2'])
  }
}

function aptInstall(...packages) {
  return apt('install', '-y', '-qq', '--no-install-recommends', ...packages)
}

/** Chats are full of emoji, and without a font for them viewers' words end in empty boxes. */
function lacksEmoji() {
  return spawnSync('fc-list', [':charset=1f389'], { encoding: 'utf8' }).stdout === ''
}

function missingExtras() {
  if (!['espeak-ng', 'Xvfb', 'ffmpeg'].every(onPath)) return EXTRAS
  return lacksEmoji() ? ['fonts-noto-color-emoji'] : []
}

/** What could not be installed once is left alone until the list names something new. */
function installExtras(wanted, missing) {
  const tried = existsSync(extrasTried) ? readFileSync(extrasTried, 'utf8').split(',') : []
  if (missing.length === 0 || wanted.every((name) => tried.includes(name))) return
  writeFileSync(extrasTried, String([...new Set([...tried, ...wanted])]))
  console.log(`Installing what the system lacks: ${missing.join(', ')}. This happens once.`)
  apt('update', '-qq')
  if (aptInstall(...missing).status !== 0) console.log('Not all of it could be installed. The app works without it.')
}

function installTestPrograms() {
  const missing = Object.keys(TEST_PROGRAMS).filter((program) => !onPath(program))
  if (script !== 'test.ts' || missing.length === 0) return
  const packages = missing.flatMap((program) => TEST_PROGRAMS[program])
  installExtras(packages, packages)
  // Tests start a server of their own; the system's would answer the whole network from now on.
  if (missing.includes('nginx')) spawnSync('systemctl', ['disable', '--now', 'nginx'])
}

/** Elsewhere than on Linux, programs are not on the PATH: the app looks for a browser where installers put it. */
function installSystemPackages() {
  if (process.platform !== 'linux') return
  const needsBrowser = !process.env.QIV_CHROMIUM && !BROWSERS.some(onPath)
  if (process.getuid() !== 0 || !onPath('apt-get')) {
    if (needsBrowser) stop(`QIV Tavrin needs Chromium here. ${INSTALL_BROWSER}`)
    return
  }
  if (needsBrowser) {
    console.log('Installing Chromium. This happens once.')
    apt('update', '-qq')
    const { status, stderr } = aptInstall('chromium')
    if (status !== 0) stop(`${stderr}\nChromium could not be installed. ${INSTALL_BROWSER}`)
  }
  installExtras(EXTRAS, missingExtras())
  installTestPrograms()
}

if (Number.parseInt(process.versions.node, 10) < 20) stop('QIV Tavrin needs Node.js 20 or newer to start.')
if (!script) stop('Name one of the scripts, for example: npm run script look-designs.ts')
installPackages()
installSystemPackages()

const child = spawn(own, ['--disable-warning=ExperimentalWarning', join(root, 'scripts', script), ...words], {
  cwd: root,
  stdio: 'inherit',
})
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal))
child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)))
