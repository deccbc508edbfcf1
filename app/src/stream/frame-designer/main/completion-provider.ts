import { randomUUID } from 'node:crypto'
import { lstat, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { completionPatch, completionPrompt, decodeCompletionTransport } from '../completion-protocol.ts'
import { LOCAL_DESIGN_COMPONENT } from '../design-component.ts'
import {
  type DesignComponentApproval,
  isApproval,
  mayExist,
  refuseComponent,
  verifyCompletionComponent,
} from './component-check.ts'
import {
  type DesignClaimRecord,
  type DesignHostProgram,
  type DesignHostReceipt,
  type DesignHostRequest,
  runDesignHost,
} from './design-host.ts'
import type { LocalDesignInput, LocalDesignProvider } from './local-design-provider.ts'

const LARGEST_APPROVAL = 4096

/** What is told of a run. Neither the request nor the answer is in it. */
export interface DesignRunRecord {
  nonce: string
  /** The host has taken back all that it changed. */
  confirmed: boolean
  succeeded: boolean
}

export interface CompletionProviderOptions {
  /** The component's folder. */
  root: string
  /** The host program. */
  host: string
  approval: DesignComponentApproval
  /** The marker of a run that nobody knows the end of. */
  quarantine: string
  platform: NodeJS.Platform
  launch(host: string): DesignHostProgram
  verify?: typeof verifyCompletionComponent
  observe?(run: DesignRunRecord): void
}

/** Runs the model on this computer, once for each request. */
export function createLocalCompletionProvider(options: CompletionProviderOptions): LocalDesignProvider {
  return { source: 'local-model', stream: (input) => oneAnswer(input, (all) => complete(options, all)) }
}

/** A sequence of one piece. Whoever stops it early waits until the run has really ended. */
function oneAnswer(
  input: LocalDesignInput,
  run: (input: LocalDesignInput) => Promise<Uint8Array>,
): AsyncIterableIterator<Uint8Array> {
  const stopped = new AbortController()
  let answer: Promise<Uint8Array> | undefined
  return {
    [Symbol.asyncIterator]() {
      return this
    },
    async next() {
      if (answer) return { done: true, value: undefined }
      answer = run({ ...input, signal: AbortSignal.any([input.signal, stopped.signal]) })
      return { done: false, value: await answer }
    },
    async return() {
      stopped.abort()
      await answer?.catch(() => {})
      return { done: true, value: undefined }
    },
  }
}

function installLock(root: string): string {
  return `${root}.install.lock`
}

async function complete(
  options: CompletionProviderOptions,
  { prompt, visual, signal }: LocalDesignInput,
): Promise<Uint8Array> {
  const { root, host, approval, quarantine, platform, launch, verify = verifyCompletionComponent } = options
  const held = async () => (await mayExist(installLock(root))) || (await mayExist(quarantine))
  if (platform !== 'win32' || (await held())) refuseComponent()
  await verify(root, host, approval, signal)
  // Checking takes seconds, in which the setup may have begun.
  if (await held()) refuseComponent()
  signal.throwIfAborted()
  const request: DesignHostRequest = {
    version: 1,
    nonce: randomUUID(),
    stage: 'completion',
    root,
    prompt: completionPrompt(prompt, visual),
    hostSha256: approval.hostSha256,
  }
  const lease = await claim(root, request)
  const program = launch(host)
  // One that never began has changed nothing.
  if (program.pid === undefined) {
    await lease.release()
    refuseComponent()
  }
  const receipt = await runDesignHost(program, request, signal)
  const confirmed = isCleanedUp(receipt, request)
  const succeeded = confirmed && hasSucceeded(receipt) && !signal.aborted
  if (confirmed) await lease.release()
  // The lease stays as well, and refuses the next run where this can't be written.
  else await writeFile(quarantine, JSON.stringify({ version: 1, nonce: request.nonce })).catch(() => {})
  options.observe?.({ nonce: request.nonce, confirmed, succeeded })
  signal.throwIfAborted()
  if (!succeeded) refuseComponent()
  const output = decodeCompletionTransport(Buffer.from(receipt.output ?? '', 'base64'))
  return new TextEncoder().encode(completionPatch(output))
}

function isCleanedUp(receipt: Partial<DesignHostReceipt>, { nonce }: DesignClaimRecord): boolean {
  const { version, cleanupConfirmed, jobProcesses } = receipt
  return version === 1 && receipt.nonce === nonce && cleanupConfirmed === true && jobProcesses === 0
}

function hasSucceeded(receipt: Partial<DesignHostReceipt>): boolean {
  const { launchAttempted, workerPid, workerCreationTime, appContainer, capabilities, exitCode } = receipt
  const started = launchAttempted === true && Number(workerPid) > 0
  const known = typeof workerCreationTime === 'string' && /^[1-9]\d{0,19}$/.test(workerCreationTime)
  return started && known && appContainer === true && capabilities === 0 && exitCode === 0
}

/** One run, or the setup, holds the component at a time. What another one left is never taken from it. */
async function claim(root: string, { nonce }: DesignClaimRecord): Promise<{ release(): Promise<void> }> {
  const path = join(root, 'request.lease.json')
  const claimed: DesignClaimRecord = { version: 1, nonce }
  try {
    await writeFile(path, JSON.stringify(claimed), { flag: 'wx' })
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') await rm(path, { force: true })
    refuseComponent()
  }
  return {
    async release() {
      // The host has often removed it already.
      const found = await readFile(path, 'utf8').catch(() => '')
      if (found.includes(nonce)) await rm(path)
    },
  }
}

export interface CompletionHost {
  platform: NodeJS.Platform
  launch: CompletionProviderOptions['launch']
  component?: typeof LOCAL_DESIGN_COMPONENT
}

/** The provider for a component that the setup has installed and approved; nothing without one. */
export async function loadLocalCompletionProvider(
  root: string,
  host: string,
  { platform, launch, component = LOCAL_DESIGN_COMPONENT }: CompletionHost,
): Promise<LocalDesignProvider | undefined> {
  try {
    if (await mayExist(installLock(root))) return undefined
    const [permit, model] = [join(root, 'approval.json'), join(root, component.model.name)]
    const [approved, weights, program] = await Promise.all([permit, model, host].map((path) => lstat(path)))
    const complete = weights!.isFile() && weights!.size === component.model.bytes && program!.isFile()
    if (!complete || approved!.size > LARGEST_APPROVAL) return undefined
    const approval: unknown = JSON.parse(await readFile(permit, 'utf8'))
    if (!isApproval(approval)) return undefined
    const verify: typeof verifyCompletionComponent = (...checked) =>
      verifyCompletionComponent(checked[0], checked[1], checked[2], checked[3], component)
    const quarantine = join(root, 'quarantine.json')
    return createLocalCompletionProvider({ root, host, approval, quarantine, platform, launch, verify })
  } catch {
    return undefined
  }
}

/** What the registration of the frame designer takes. */
export async function localCompletionRegistration(
  ...place: Parameters<typeof loadLocalCompletionProvider>
): Promise<{ provider?: LocalDesignProvider }> {
  const provider = await loadLocalCompletionProvider(...place)
  return provider ? { provider } : {}
}
