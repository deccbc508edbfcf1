/** One file of the design component, as it must be to the last byte. */
export interface PinnedFile {
  path: string
  bytes: number
  /** SHA-256, as 64 lowercase digits. */
  sha256: string
}

const UNALLOCATED = '0'.repeat(64)

function unallocated(path: string): PinnedFile {
  return { path, bytes: 0, sha256: UNALLOCATED }
}

/**
 * The completion program and the model that the frame designer runs. No release has been reviewed yet: sizes and digests
 * stay zero, which no file ever matches. The Windows programs hold the same values in `DesignComponent/pins.h`.
 */
export const LOCAL_DESIGN_COMPONENT = {
  /** The first seven digits stand in the version that the program reports. */
  runtimeCommit: '0'.repeat(40),
  archiveSha256: UNALLOCATED,
  model: { name: 'qwen2.5-1.5b-instruct-q8_0.gguf', bytes: 0, sha256: UNALLOCATED },
  /** All that may stand in the folder `runtime`. */
  files: [
    unallocated('ggml-base.dll'),
    unallocated('ggml-cpu-haswell.dll'),
    unallocated('ggml.dll'),
    unallocated('libomp.dll'),
    unallocated('llama-common.dll'),
    unallocated('llama-completion-impl.dll'),
    unallocated('llama-completion.exe'),
    unallocated('llama.dll'),
  ],
}

export type DesignComponent = typeof LOCAL_DESIGN_COMPONENT
