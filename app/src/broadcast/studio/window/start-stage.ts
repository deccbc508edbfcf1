import {
  type BroadcastStartFailure,
  type BroadcastStartStage,
  broadcastStartFailure,
  broadcastStartMessage,
} from '../../readiness/start-failure.ts'

/** A start that failed, with how far it had come. */
class StageFailure extends Error {
  readonly failure: BroadcastStartFailure

  constructor(failure: BroadcastStartFailure) {
    super(broadcastStartMessage(failure))
    this.failure = failure
  }
}

export async function atStage<Answer>(stage: BroadcastStartStage, work: Promise<Answer>): Promise<Answer> {
  try {
    return await work
  } catch (error) {
    throw new StageFailure(broadcastStartFailure(stage, error))
  }
}

/** What the page shows of a start that failed. */
export function failureOf(error: unknown): { failure: BroadcastStartFailure; notice: string } {
  const failure: BroadcastStartFailure =
    error instanceof StageFailure ? error.failure : { stage: 'start-request', reason: 'unknown' }
  return { failure, notice: broadcastStartMessage(failure) }
}
