import { expect, test, vi } from 'vitest'
import { type ResourceProbes, readLocalAiResources } from './computer-check.ts'

const gpuDevice = [
  { vendorId: 0x10de, deviceString: 'GeForce by name' },
  { vendorId: 0x1002, deviceString: 'Radeon' },
]

function read(probes: Partial<ResourceProbes> = {}) {
  const queryDriver = vi.fn(async () => 'GeForce, 8192, 7000')
  const given = { graphics: async () => ({ gpuDevice }), system: 'win32', queryDriver, ...probes } as ResourceProbes
  return { queryDriver, resources: readLocalAiResources('/', { systemFolder: () => 'C:\\WINDOWS', ...given }) }
}

test('what the driver measured stands before what is only named', async () => {
  const { queryDriver, resources } = read()
  expect((await resources).gpus.map(({ name }) => name)).toEqual(['GeForce', 'Radeon'])
  expect(queryDriver).toHaveBeenCalledWith('C:\\WINDOWS\\System32\\nvidia-smi.exe', expect.anything())
})

test.each<Partial<ResourceProbes>>([
  { systemFolder: () => 'C:\\Windows\\' },
  { systemFolder: () => 'D:\\tools' },
  { system: 'linux' },
])('runs no program from elsewhere: %o', async (probes) => {
  const { queryDriver, resources } = read(probes)
  expect((await resources).gpus.map(({ name }) => name)).toEqual(['GeForce by name', 'Radeon'])
  expect(queryDriver).not.toHaveBeenCalled()
})

test('what fails or hangs is unknown', async () => {
  vi.useFakeTimers()
  const { resources } = read({
    graphics: () => Promise.reject(new Error('No shell.')),
    queryDriver: () => Promise.reject(new Error('No driver.')),
    freeSpace: () => new Promise(() => {}),
  })
  await vi.advanceTimersByTimeAsync(2500)
  expect(await resources).toMatchObject({ gpus: [], freeDiskBytes: null })
  vi.useRealTimers()
})
