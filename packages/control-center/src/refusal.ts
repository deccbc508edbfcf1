import type { ServiceFailure } from './contract.ts'

/** An answer other than success: a status and one plain sentence for the creator. */
export class Refusal extends Error {
  readonly status: number
  readonly more: Omit<ServiceFailure, 'error'> & Record<string, unknown>

  constructor(status: number, sentence: string, more: Refusal['more'] = {}) {
    super(sentence)
    this.status = status
    this.more = more
  }
}
