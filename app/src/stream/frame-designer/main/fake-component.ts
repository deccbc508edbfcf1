/*
 * Builds a tiny design component in a new temporary folder, with a Node script in the place of the
 * host program. The same short texts go into the files and into the pinned sizes and hashes, so
 * what lies on disk agrees with the description that is returned. `say` replaces the script, and
 * `remove` has to be called at the end, since nothing here deletes the folder by itself.
 */
import { createHash } from 'node:crypto'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ChildProgram } from '../../../base/core/main/child-program.ts'
import { LOCAL_DESIGN_COMPONENT } from '../design-component.ts'
import type { DesignHostProgram } from './design-host.ts'

const sha256 = (body: string) => createHash('sha256').update(body).digest('hex')

/** A component of a few bytes, as the setup would leave it, and a host program that says what a test wants. */
export async function createFakeComponent() {
  const folder = await mkdtemp(join(tmpdir(), 'qiv-frame-designer-'))
  const root = join(folder, 'local-design-component')
  const host = join(folder, 'host.mjs')
  await mkdir(join(root, 'runtime'), { recursive: true })
  // `body.length` counts UTF-16 units, which equal the bytes written only while the text is ASCII:
  // 'weights' gives 7 for both.
  const pinned = <Entry extends object>(entry: Entry, body: string) => ({
    ...entry,
    bytes: body.length,
    sha256: sha256(body),
  })
  const component = {
    ...LOCAL_DESIGN_COMPONENT,
    model: pinned(LOCAL_DESIGN_COMPONENT.model, 'weights'),
    files: LOCAL_DESIGN_COMPONENT.files.map((file) => pinned(file, file.path)),
  }
  await Promise.all(component.files.map(({ path }) => writeFile(join(root, 'runtime', path), path)))
  await writeFile(join(root, component.model.name), 'weights')

  /** The host answers each request by this piece of a script, which knows `request`, `receipt`, `reply` and `stopped`. */
  async function say(script: string): Promise<void> {
    const body = hostScript(script)
    await writeFile(host, body)
    // The hash is taken from the very text just written, so script and approval change together.
    // Await `say` before launching, or the two may disagree.
    const approval = { version: 1, enabled: true, hostSha256: sha256(body), nativeReview: 'a'.repeat(40) }
    await writeFile(join(root, 'approval.json'), JSON.stringify(approval))
  }
  await say('reply(receipt)')
  const launch = (program: string): DesignHostProgram =>
    new ChildProgram(process.execPath, [program], { pipes: ['reads', 'writes', 'writes'] })
  return { folder, root, host, component, say, launch, remove: () => rm(folder, { recursive: true }) }
}

function hostScript(script: string): string {
  // The first line of input is the request. `stopped` already waits for the next one, so it
  // settles on a second line or on the end of input. `reply` exits inside the callback of its
  // write, because exiting sooner could lose the output.
  return `import { createInterface } from 'node:readline'
import { existsSync, rmSync } from 'node:fs'
const lines = createInterface({ input: process.stdin })[Symbol.asyncIterator]()
const request = JSON.parse((await lines.next()).value)
const stopped = lines.next()
const lease = request.root + '/request.lease.json'
const receipt = { version: 1, nonce: request.nonce, cleanupConfirmed: true, jobProcesses: 0, launchAttempted: true,
  workerPid: 7, workerCreationTime: '133000000000000000', appContainer: true, capabilities: 0, exitCode: 0,
  output: Buffer.from('{"action":"edit","patch":{"widthPercent":22}} [end of text]\\r\\n\\r\\n\\r\\n').toString('base64') }
const reply = (said) => process.stdout.write(JSON.stringify(said) + '\\n', () => process.exit(said.exitCode))
${script}
`
}
