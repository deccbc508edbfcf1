// Runs on whatever Node.js the machine has (20 or newer), so it is plain JavaScript and uses no packages.
// It brings the checkout to the state that the other scripts need, then hands over to the project's own Node.js.
import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const root = join(import.meta.dirname, '..')
const own = join(root, 'node_modules', 'node', 'bin', process.platform === 'win32' ? 'node.exe' : 'node')
const marker = join(root, 'node_modules', '.qiv-setup')

/** Debian's names. Only the browser is indispensable; without the others, names in some scripts and the spoken test voice are missing. */
const SYSTEM_PACKAGES = ['chromium', 'espeak-ng', 'fonts-noto-core', 'fonts-noto-color-emoji', 'openssl']
const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

function stop(sentence) {
  console.error(`\n${sentence}`)
  process.exit(1)
}

function onPath(program) {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => folder && existsSync(join(folder, program)))
}

function installPackages() {
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  if (existsSync(own) && existsSync(marker) && readFileSync(marker, 'utf8') === wanted) return
  console.log('Installing the packages of this checkout. This happens once.')
  const result = spawnSync('npm', ['ci', '--loglevel=error'], {
    cwd: root,
    stdio: 'inherit',
    // Older releases of npm don't read "allowScripts", and the voice's runtime would fetch files for graphics cards.
    env: { ...process.env, ONNXRUNTIME_NODE_INSTALL_CUDA: 'skip' },
    shell: process.platform === 'win32',
  })
  if (result.status !== 0 || !existsSync(own)) {
    stop('The packages could not be installed. Check the internet connection and run the same command again.')
  }
  writeFileSync(marker, wanted)
}

function installSystemPackages() {
  if (process.env.QIV_CHROMIUM || BROWSERS.some(onPath)) {
    if (onPath('espeak-ng') || process.getuid?.() !== 0 || !onPath('apt-get')) return
  } else if (process.getuid?.() !== 0 || !onPath('apt-get')) {
    stop('QIV Tavrin needs Chromium here. Install the package "chromium", or name a browser in QIV_CHROMIUM.')
  }
  console.log('Installing Chromium and its fonts. This happens once.')
  const environment = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const apt = (...words) => spawnSync('apt-get', words, { stdio: ['ignore', 'ignore', 'inherit'], env: environment })
  apt('update', '-qq')
  if (
    apt('install', '-y', '-qq', '--no-install-recommends', ...SYSTEM_PACKAGES).status !== 0 &&
    !BROWSERS.some(onPath)
  ) {
    stop('Chromium could not be installed. Install the package "chromium" and run the same command again.')
  }
}

const [script, ...words] = process.argv.slice(2)
installPackages()
installSystemPackages()

const child = spawn(own, ['--disable-warning=ExperimentalWarning', join(root, 'scripts', script), ...words], {
  cwd: root,
  stdio: 'inherit',
})
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal))
child.on('exit', (code, signal) => process.exit(code ?? (signal ? 1 : 0)))
