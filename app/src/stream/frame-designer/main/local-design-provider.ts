import type { LocalDesignVisual } from '../completion-protocol.ts'

/** All that whoever answers a request is told. */
export interface LocalDesignInput {
  prompt: string
  visual: LocalDesignVisual
  signal: AbortSignal
}

/** Answers a request that names no exact change, with a patch of the frame as JSON in bytes. */
export interface LocalDesignProvider {
  /** "injected-test-provider" runs no model; the app never registers one. */
  readonly source: 'local-model' | 'injected-test-provider'
  stream(input: LocalDesignInput): AsyncIterable<Uint8Array>
}
