import { createSelfHostedAi, type SelfHostedAiOptions, type ViewerQuestion } from './self-hosted-ai.ts'

/** For whom the assistant may speak now. */
export interface AiSessionContext {
  creatorId: string
  sessionId: string
  allowed: boolean
}

export interface AiSubscription {
  eventId: string
  creatorId: string
  platform: string
  kind: 'subscription'
  displayName: string
}

export interface TavrinAiSessionOptions {
  model: Pick<SelfHostedAiOptions, 'model' | 'request' | 'queue'>
  current(): AiSessionContext
  /** Whether a sentence may be spoken. */
  approveSpeech(sentence: string): Promise<boolean>
  speak(sentence: string): Promise<unknown>
  /** The subscription behind an event, as the platform confirmed it. */
  resolveSubscription?(eventId: string): AiSubscription | undefined
}

export interface TavrinAiSession {
  /** Answers a viewer aloud. Tells whether it did. */
  answer(question: ViewerQuestion): Promise<boolean>
  /** Thanks for a subscription, once. Tells whether it did. */
  thank(eventId: string): Promise<boolean>
}

/**
 * The model's voice during one stream: it prepares a sentence, and speaks it only when that is approved and the same
 * session still runs.
 * Nothing in the app calls it yet.
 */
export function createTavrinAiSession(options: TavrinAiSessionOptions): TavrinAiSession {
  const { current, approveSpeech, speak, resolveSubscription } = options
  const model = createSelfHostedAi(options.model)
  const thanked = new Set<string>()

  async function answer(question: ViewerQuestion): Promise<boolean> {
    const { creatorId, sessionId, allowed } = current()
    const stands = () => {
      const now = current()
      return now.allowed && now.creatorId === creatorId && now.sessionId === sessionId
    }
    if (!allowed) return false
    const { response } = await model.interactive(question)
    if (!stands() || !(await approveSpeech(response)) || !stands()) return false
    await speak(response)
    return true
  }

  return {
    answer,
    async thank(eventId) {
      const subscription = resolveSubscription?.(eventId)
      if (!subscription || subscription.creatorId !== current().creatorId || thanked.has(eventId)) return false
      thanked.add(eventId)
      const { platform, displayName } = subscription
      return answer({ platform, message: `${displayName} has just subscribed.` })
    },
  }
}
