/*
 * Lets the creator enter when they were live, for the whole stream or for one platform. draw keeps
 * the recap it was given and refills the fields only for another recap or when forced, so an
 * ordinary redraw leaves typed times alone. The fields and the timer button are two ways into
 * saveTimes, which sends the times over the bridge and then refreshes the book with force.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { localDay } from '../../../base/core/local-day.ts'
import { platformChoices } from '../../../base/core/platforms.ts'
import {
  createButton,
  createField,
  createSelect,
  createStatusLine,
  element,
  onceAtATime,
  setText,
  setValue,
} from '../../../base/page-tools/window/index.ts'
import type { LiveTimes } from '../bridge.ts'
import { recapPlatforms, type StreamRecap } from '../stream-recap.ts'
import type { RecapTools } from './recap-tools.ts'

const NOT_SAVED = 'Could not save live times. Refresh and try again.'
const choices = [{ value: 'all', label: 'The whole stream' }, ...platformChoices(recapPlatforms)] as const

/** A moment as a field for date and time writes it. */
function fieldTime(moment: string | undefined): string {
  // A missing moment becomes an invalid date, and the answer is then an empty text, which clears
  // the field.
  const date = new Date(moment ?? Number.NaN)
  if (!moment || Number.isNaN(date.getTime())) return ''
  // The field accepts two digits only, so 9:05 has to be written as 09:05.
  const two = (part: number) => String(part).padStart(2, '0')
  return `${localDay(moment)}T${two(date.getHours())}:${two(date.getMinutes())}`
}

export interface LiveTimesForm {
  readonly root: HTMLElement
  /** `force`: the fields show what is saved, whatever was typed. */
  draw(recap: StreamRecap, force: boolean): void
}

/** When the creator was live, by their own account. The report's figures stay as they are. */
export function createLiveTimesForm({ bridge, scope, book }: RecapTools): LiveTimesForm {
  let recap: StreamRecap | undefined
  const platform = createSelect(choices, fill)
  const start = element('input', { type: 'datetime-local' })
  const end = element('input', { type: 'datetime-local' })
  const line = createStatusLine()
  const save = createButton('Save live times', 'secondary', saveFields)
  const timer = createButton('', 'quiet', pressTimer)
  const root = element(
    'div',
    { class: 'liveTimes' },
    element(
      'div',
      { class: 'fieldRow' },
      createField('Live on', platform),
      createField('Live from', start),
      createField('Live until', end),
    ),
    element('div', { class: 'formFoot' }, save, timer, line.root),
  )

  const windows = () => recap?.analytics?.live ?? {}

  function fill(): void {
    // A platform without saved times gives undefined here, and both fields are emptied.
    const saved = windows()[platform.value as LiveTimes['platform']]
    setValue(start, fieldTime(saved?.startedAt))
    setValue(end, fieldTime(saved?.endedAt))
  }

  async function saveTimes(startedAt: string, endedAt?: string): Promise<void> {
    if (!recap) return
    // Taken before the request, so that an answer arriving after a change of scope neither speaks
    // nor refreshes.
    const view = scope()
    const asked = { recapId: recap.id, platform: platform.value as LiveTimes['platform'], startedAt }
    try {
      // Without an end the request has no endedAt key at all, instead of one that holds undefined.
      await bridge.setStreamLiveTimes({ ...asked, ...(endedAt && { endedAt }) })
      if (!view.isCurrent()) return
      line.say('Live times saved.', 'good')
      await book.refreshStreamRecaps(true)
    } catch (error) {
      if (view.isCurrent()) line.say(friendlyBridgeError(error, NOT_SAVED), 'bad')
    }
  }

  function saveFields(): void {
    // A time that is only half typed has no value, either.
    if (!start.value || end.validity.badInput || (end.value && end.value < start.value)) {
      line.say('Enter valid live times with the end after the start.', 'bad')
      return
    }
    // The field's value names no time zone, so it is read as local time and sent as UTC.
    const moment = (value: string) => new Date(value).toISOString()
    void onceAtATime(save, () => saveTimes(moment(start.value), end.value ? moment(end.value) : undefined))
  }

  function pressTimer(): void {
    // The timer works on the window of the whole stream, and saveTimes reads the platform from
    // this select.
    platform.value = 'all'
    const now = new Date().toISOString()
    const { all } = windows()
    // Both times exist already, so a press sends nothing and leads to the fields instead.
    if (all?.endedAt) {
      fill()
      root.scrollIntoView({ block: 'nearest' })
      start.focus()
      line.say('Live times are already saved. Edit them to make a correction.')
      return
    }
    // What is over isn't live now: the refusal asks for both times.
    if (!all && recap?.endedAt) start.focus()
    // With a window that is still open, its start is sent again together with now as the end. With
    // none, now becomes the start.
    void onceAtATime(timer, () => (all ? saveTimes(all.startedAt, now) : saveTimes(now)))
  }

  return {
    root,
    draw(next, force) {
      const other = recap?.id !== next.id
      recap = next
      // Comes before fill, which reads the chosen platform. Setting the value by code fires no
      // change event, so fill has to be called as well.
      if (other) platform.value = 'all'
      if (other || force) fill()
      const { all } = windows()
      const open = next.endedAt ? 'Enter live times' : 'I’m live now'
      setText(timer, all ? (all.endedAt ? 'Correct live times' : 'I’m no longer live') : open)
    },
  }
}
