import { statfs } from 'node:fs/promises'
import { availableParallelism, freemem, totalmem } from 'node:os'
import { win32 } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { within } from '../../../base/core/wait.ts'
import type { GraphicsAdapter, LocalAiResources } from '../computer-assessment.ts'
import { graphicsNames, parseNvidiaMemory } from '../graphics-report.ts'

const PROBE_LIMIT = 2500
const DRIVER = { limit: 3000, most: 8192 }
const QUERY = ['--query-gpu=name,memory.total,memory.free', '--format=csv,noheader,nounits']

/** Where the figures come from; a test gives its own. */
export interface ResourceProbes {
  /** The desktop shell's basic graphics information. */
  graphics(): Promise<unknown>
  memory?(): { total: number; free: number }
  systemFolder?(): string | undefined
  system?: NodeJS.Platform
  /** Runs NVIDIA's own query program. */
  queryDriver?(program: string, words: readonly string[]): Promise<string>
  freeSpace?(folder: string): Promise<number>
  processors?(): number
}

/** What the probe finds; nothing when it fails or takes too long. */
function found<Value>(probe: Promise<Value>): Promise<Value | undefined> {
  return within(PROBE_LIMIT, probe, 'This takes too long.').catch(() => undefined)
}

async function spaceIn(folder: string): Promise<number> {
  const { bavail, bsize } = await statfs(folder)
  return bavail * bsize
}

/** Nothing where the driver can't be asked. Its program is run from the system's folder alone, never looked up. */
async function measuredAdapters(probes: ResourceProbes): Promise<GraphicsAdapter[]> {
  const { system = process.platform, systemFolder = () => process.env.SystemRoot, queryDriver } = probes
  const folder = systemFolder() ?? 'C:\\Windows'
  if (system !== 'win32' || !queryDriver || !/^[a-z]:\\windows$/i.test(folder)) return []
  try {
    return parseNvidiaMemory(await queryDriver(win32.join(folder, 'System32', 'nvidia-smi.exe'), QUERY))
  } catch {
    return []
  }
}

/** What this computer has, as far as it can be found out without installing or starting anything. */
export async function readLocalAiResources(folder: string, probes: ResourceProbes): Promise<LocalAiResources> {
  const { memory = () => ({ total: totalmem(), free: freemem() }), freeSpace = spaceIn } = probes
  const { total, free } = memory()
  const named = graphicsNames(await found(probes.graphics()))
  const measured = await measuredAdapters(probes)
  const others = measured.length > 0 ? named.filter(({ vendor }) => vendor !== 'nvidia') : named
  return {
    logicalCpus: (probes.processors ?? availableParallelism)(),
    totalMemoryBytes: total,
    freeMemoryBytes: free,
    freeDiskBytes: (await found(freeSpace(folder))) ?? null,
    gpus: [...measured, ...others],
  }
}

/** The same of the computer that the app runs on. */
export function readOwnResources({ desktop, host, profile, programs }: Core): Promise<LocalAiResources> {
  return readLocalAiResources(profile.userData, {
    graphics: async () => desktop.app.getGPUInfo('basic'),
    system: host.system,
    queryDriver: (program, words) => programs.run(program, words, DRIVER),
  })
}
