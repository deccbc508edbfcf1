import {
  type BroadcastStartFailure,
  type BroadcastStartStage,
  broadcastStartFailure,
  broadcastStartMessage,
} from '../../readiness/start-failure.ts'

/** A start that failed, with how far it had come. */
export class StageFailure extends Error {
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
