import { readFile } from 'node:fs/promises'

/** How Linux counts a process's time on the processor. */
const TICKS_PER_SECOND = 100

export async function processorSeconds(pid: number | undefined): Promise<number> {
  const fields = (await readFile(`/proc/${pid}/stat`, 'utf8')).split(') ')[1]!.split(' ')
  return (Number(fields[11]) + Number(fields[12])) / TICKS_PER_SECOND
}
