import { ipcRenderer } from 'electron'
import { AUDIO_PORT } from '../graphics-messages.ts'
import { isRunId } from '../prepared-graphics.ts'

/** The one thing that the output's page gets from the main process: the port through which its sound leaves. */
ipcRenderer.on(AUDIO_PORT, ({ ports }, nonce: unknown) => {
  const [port, another] = ports
  if (window === window.top && isRunId(nonce) && port && !another)
    window.postMessage({ type: AUDIO_PORT, nonce }, location.origin, [port])
  else for (const given of ports) given.close()
})
