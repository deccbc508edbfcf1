import { isMoment, isRecord, text, withoutAbsent } from '../../../base/core/normalize.ts'
import { type RecapEvent, recapEventTypes } from '../stream-recap.ts'

const LONGEST = 500

/** An event as the window tells it; nothing when its kind is unknown. What TikTok shows is read in the main process. */
export function recapEventInput(value: unknown): RecapEvent | undefined {
  if (!isRecord(value) || !recapEventTypes.includes(value.type as never)) return undefined
  const words = (name: keyof RecapEvent) => (typeof value[name] === 'string' ? text(value[name], LONGEST) : undefined)
  return withoutAbsent({
    type: value.type,
    eventType: words('eventType'),
    platform: words('platform'),
    title: words('title'),
    detail: words('detail'),
    occurredAt: isMoment(value.occurredAt) ? value.occurredAt : undefined,
    referenceId: words('referenceId'),
    authorId: words('authorId'),
    giftName: words('giftName'),
    giftQuantity: typeof value.giftQuantity === 'number' ? value.giftQuantity : undefined,
    giftImageUrl: words('giftImageUrl'),
  }) as RecapEvent
}
