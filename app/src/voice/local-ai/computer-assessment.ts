/** In bytes; `null` where nobody measured it. */
export interface GraphicsAdapter {
  name: string
  vendor: 'nvidia' | 'amd' | 'intel' | 'other'
  totalBytes: number | null
  freeBytes: number | null
  memorySource: 'driver' | 'unknown'
}

export interface LocalAiResources {
  logicalCpus: number
  totalMemoryBytes: number
  freeMemoryBytes: number
  freeDiskBytes: number | null
  gpus: GraphicsAdapter[]
}

/** In rising order. */
const capacities = ['manual', 'cpu-limited', 'gpu-compact', 'gpu-balanced', 'gpu-capable'] as const
export type LocalAiCapacity = (typeof capacities)[number]

/** What this computer could carry. Advice alone: nothing of it says that a model works here. */
export interface LocalAiAssessment {
  resources: LocalAiResources
  capacity: LocalAiCapacity
  /** The place in `gpus` of the adapter that decided it. */
  gpuIndex: number | null
  gpuBudgetBytes: number
  cpuThreads: 1 | 2
  runtimeReady: false
  message: string
}

const messages = {
  incomplete: 'Resource information is incomplete. Manual design editing remains available.',
  little: 'Not enough available memory or storage for a suggested local AI capacity. Manual editing remains available.',
  cpu: 'Limited CPU capacity. Graphics memory or a compatible GPU runtime still needs verification.',
  gpu: 'Measured GPU memory suggests this capacity. A compatible model and runtime must pass checks before AI can use it.',
} as const

const GIB = 1024 ** 3

/** What each level needs, in GiB; the highest first. */
const levels = [
  { capacity: 'gpu-capable', gpu: 24, budget: 16, memory: 64, free: 20, disk: 40 },
  { capacity: 'gpu-balanced', gpu: 16, budget: 10, memory: 32, free: 12, disk: 20 },
  { capacity: 'gpu-compact', gpu: 8, budget: 5, memory: 16, free: 6, disk: 10 },
] as const
const least = levels[2]

const isFigure = (value: number | null): value is number => Number.isSafeInteger(value) && value! >= 0

function budgetOf({ totalBytes, freeBytes, memorySource }: GraphicsAdapter): number | undefined {
  const measured = memorySource === 'driver' && isFigure(totalBytes) && isFigure(freeBytes) && freeBytes <= totalBytes
  if (!measured) return undefined
  const reserve = Math.max(GIB, totalBytes / 5)
  return Math.floor(Math.max(0, Math.min(0.75 * totalBytes, freeBytes - reserve)))
}

function levelOf(gpu: GraphicsAdapter, budget: number, resources: LocalAiResources): LocalAiCapacity {
  const { totalMemoryBytes, freeMemoryBytes, freeDiskBytes } = resources
  const has = [gpu.totalBytes!, budget, totalMemoryBytes, freeMemoryBytes, freeDiskBytes!]
  const met = levels.find(({ gpu, budget, memory, free, disk }) =>
    [gpu, budget, memory, free, disk].every((needed, place) => has[place]! >= needed * GIB),
  )
  return met?.capacity ?? 'cpu-limited'
}

export function assessLocalAiResources(resources: LocalAiResources): LocalAiAssessment {
  const { logicalCpus, totalMemoryBytes, freeMemoryBytes, freeDiskBytes, gpus } = resources
  const advice: LocalAiAssessment = {
    ...{ resources, capacity: 'manual', gpuIndex: null, gpuBudgetBytes: 0, cpuThreads: 1, runtimeReady: false },
    message: messages.incomplete,
  }
  const figures = [logicalCpus, totalMemoryBytes, freeMemoryBytes, freeDiskBytes]
  if (!figures.every(isFigure) || logicalCpus < 1 || freeMemoryBytes > totalMemoryBytes) return advice
  advice.cpuThreads = logicalCpus < 10 ? 1 : 2
  const { memory, free, disk } = least
  const enough = totalMemoryBytes >= memory * GIB && freeMemoryBytes >= free * GIB && freeDiskBytes! >= disk * GIB
  if (!enough) return { ...advice, message: messages.little }
  Object.assign(advice, { capacity: 'cpu-limited', message: messages.cpu })
  for (const [gpuIndex, gpu] of gpus.entries()) {
    const gpuBudgetBytes = budgetOf(gpu)
    if (gpuBudgetBytes === undefined) continue
    const capacity = levelOf(gpu, gpuBudgetBytes, resources)
    const ahead = capacities.indexOf(capacity) - capacities.indexOf(advice.capacity)
    const roomier = ahead === 0 && advice.gpuIndex !== null && gpuBudgetBytes > advice.gpuBudgetBytes
    if (ahead > 0 || roomier) Object.assign(advice, { capacity, gpuIndex, gpuBudgetBytes, message: messages.gpu })
  }
  return advice
}
