import { writeFileSync } from 'node:fs'

/**
 * Loaded into a process that is measured (`NODE_OPTIONS`): notes for how long its one thread worked between two chances
 * for somebody else's timer. Only its own time on the processor counts, so other programs don't change the figures.
 */
const EVERY = 5
const work: [at: number, milliseconds: number][] = []

let last = process.threadCpuUsage()
setInterval(() => {
  const { user, system } = process.threadCpuUsage(last)
  last = process.threadCpuUsage()
  const milliseconds = (user + system) / 1000
  if (milliseconds > EVERY) work.push([Date.now(), milliseconds])
}, EVERY).unref()

process.on('exit', () => writeFileSync(`${process.env.QIV_WORK_NOTES}-${process.pid}.json`, JSON.stringify(work)))
