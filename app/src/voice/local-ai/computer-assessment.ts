/** In bytes; `null` where nobody measured it. */
export interface GraphicsAdapter {
  name: string
  vendor: 'nvidia' | 'amd' | 'intel' | 'other'
  /**
   * A `null` here or in `freeBytes` gives the card no budget, so it can't decide the capacity.
   */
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

/**
 * From least to most. `manual` stands for missing figures or too little memory or disk,
 * `cpu-limited` for enough of both but no card that reaches a level.
 */
export type LocalAiCapacity = 'manual' | 'cpu-limited' | 'gpu-compact' | 'gpu-balanced' | 'gpu-capable'

/** What this computer could carry. Advice alone: nothing of it says that a model works here. */
export interface LocalAiAssessment {
  resources: LocalAiResources
  capacity: LocalAiCapacity
  /** The place in `gpus` of the adapter that decided it. */
  gpuIndex: number | null
  /**
   * Stays 0 unless a card was chosen.
   */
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
type Level = (typeof levels)[number]

/**
 * Refuses `null`, fractions, NaN and negative numbers; zero passes.
 */
const isFigure = (value: number | null): value is number => Number.isSafeInteger(value) && value! >= 0

/** How much of its memory a model may take; nothing of a card that nobody measured. */
function budgetOf({ totalBytes, freeBytes, memorySource }: GraphicsAdapter): number {
  // Reported as free beyond the total, the figures contradict each other and count as not
  // measured.
  const measured = memorySource === 'driver' && isFigure(totalBytes) && isFigure(freeBytes) && freeBytes <= totalBytes
  if (!measured) return 0
  // Left to everything else on the card: a fifth, but at least 1 GiB, which matters below 5 GiB.
  const reserve = Math.max(GIB, totalBytes / 5)
  // With 8 GiB in total and 7 free: the smaller of 6 and 7 - 1.6 gives 5.4 GiB, enough for the 5
  // of `gpu-compact`. Where less is free than the reserve, it is 0.
  return Math.floor(Math.max(0, Math.min(0.75 * totalBytes, freeBytes - reserve)))
}

function hasRoom(
  { totalMemoryBytes, freeMemoryBytes, freeDiskBytes }: LocalAiResources,
  { memory, free, disk }: Level,
): boolean {
  // The disk figure may be asserted because `assessLocalAiResources` turns back on `null` before
  // it gets here.
  return totalMemoryBytes >= memory * GIB && freeMemoryBytes >= free * GIB && freeDiskBytes! >= disk * GIB
}

/** The card that could carry most; of equal ones the one with more room. */
function bestCard(resources: LocalAiResources) {
  // Cards that reach no level drop out, yet `gpuIndex` remains the place in the full list.
  const cards = resources.gpus.flatMap((card, gpuIndex) => {
    const gpuBudgetBytes = budgetOf(card)
    const isMet = (level: Level) =>
      card.totalBytes! >= level.gpu * GIB && gpuBudgetBytes >= level.budget * GIB && hasRoom(resources, level)
    // The first match is the highest level, since `levels` begins with it. So a smaller number is
    // better in the sort below.
    const level = levels.findIndex(isMet)
    return level < 0 ? [] : { level, gpuIndex, gpuBudgetBytes }
  })
  return cards.toSorted((one, other) => one.level - other.level || other.gpuBudgetBytes - one.gpuBudgetBytes)[0]
}

/**
 * Each check returns early with the advice so far, and the order decides the message: figures
 * first, then memory and disk, then the cards.
 */
export function assessLocalAiResources(resources: LocalAiResources): LocalAiAssessment {
  const { logicalCpus, totalMemoryBytes, freeMemoryBytes, freeDiskBytes } = resources
  const advice: LocalAiAssessment = {
    ...{ resources, capacity: 'manual', gpuIndex: null, gpuBudgetBytes: 0, cpuThreads: 1, runtimeReady: false },
    message: messages.incomplete,
  }
  const figures = [logicalCpus, totalMemoryBytes, freeMemoryBytes, freeDiskBytes]
  if (!figures.every(isFigure) || logicalCpus < 1 || freeMemoryBytes > totalMemoryBytes) return advice
  // Set on `advice` itself, so that every return below carries it.
  advice.cpuThreads = logicalCpus < 10 ? 1 : 2
  // Asked before the cards, or a computer short of memory would be told that its graphics are the
  // trouble.
  if (!levels.some((level) => hasRoom(resources, level))) return { ...advice, message: messages.little }
  const best = bestCard(resources)
  if (!best) return { ...advice, capacity: 'cpu-limited', message: messages.cpu }
  const { level, gpuIndex, gpuBudgetBytes } = best
  return { ...advice, capacity: levels[level]!.capacity, gpuIndex, gpuBudgetBytes, message: messages.gpu }
}
