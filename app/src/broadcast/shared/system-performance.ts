/** How busy the whole computer is. What can't be told is null, never a healthy zero. */
export interface SystemPerformance {
  sampleAtEpochMs: number
  cpuPercent: number | null
  availableMemoryBytes: number | null
  totalMemoryBytes: number | null
  cpuPressure: boolean
  memoryPressure: boolean
  /** Of its busiest part. */
  gpuPercent: number | null
}
