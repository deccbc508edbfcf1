import { counted } from '../../base/core/counted.ts'

/** Subscriptions that a creator added to the subathon's timer, and that the subscription goal couldn't save. */
export interface GoalRepair {
  creatorId: string
  /** The goal adds one operation once, however often it is asked. */
  operationId: string
  subs: number
}

export interface GoalRepairView {
  message: string
  canRepair: boolean
  busy: boolean
}

export interface GoalRepairOptions {
  current(): { creatorId: string; paired: boolean }
  submit(repair: GoalRepair): Promise<unknown>
  render(view: GoalRepairView): void
}

/** "stale": it belonged to another creator, or there is newer news. */
export type RepairResult = 'none' | 'stale' | 'done' | 'failed'

/** What stands beside a button that adds subscriptions: how that went, and the way to add them to the goal alone. */
export interface GoalRepairOffer {
  /** The oldest that the goal still misses. */
  readonly pending: GoalRepair | undefined
  /** Shows how adding them went. What the goal missed before is offered with it. */
  offer(warning?: string, repair?: GoalRepair): void
  /** Another creator, or none, is signed in. */
  identityChanged(): void
  /** Adds all that it misses to the goal alone. */
  click(): Promise<RepairResult>
}

const retry = 'The goal still could not save. Your timer is unchanged. Try Add to goal only again; it cannot add twice.'

const subsOf = (repairs: readonly GoalRepair[]) => repairs.reduce((sum, { subs }) => sum + subs, 0)

function missed(repairs: readonly GoalRepair[]): string {
  if (repairs.length === 0) return ''
  return `The subscription goal still misses ${subsWords(subsOf(repairs))}. Use Add to goal only to add them without changing the timer.`
}

export function subsWords(subs: number): string {
  return counted(subs, 'sub')
}

export function createGoalRepair({ current, submit, render }: GoalRepairOptions): GoalRepairOffer {
  /** Replaced as a whole, so that a late answer knows that it isn't waited for. */
  let shown: { message: string; repairs: readonly GoalRepair[]; busy: boolean } = {
    message: '',
    repairs: [],
    busy: false,
  }

  function isOwn({ creatorId }: GoalRepair): boolean {
    const { creatorId: now, paired } = current()
    return paired && now === creatorId
  }

  function show(message: string, repairs: readonly GoalRepair[] = []): void {
    shown = { message, repairs, busy: false }
    draw()
  }

  function draw(): void {
    const { message, repairs, busy } = shown
    render({ message, busy, canRepair: !busy && repairs.some(isOwn) })
  }

  /** One after the other. Answers those that the goal still misses. */
  async function submitAll(repairs: readonly GoalRepair[]): Promise<readonly GoalRepair[]> {
    for (const [index, repair] of repairs.entries()) {
      try {
        await submit(repair)
      } catch {
        return repairs.slice(index)
      }
    }
    return []
  }

  return {
    get pending() {
      return shown.repairs[0]
    },
    offer(warning = '', repair) {
      const before = shown.repairs.filter(isOwn)
      const repairs = repair?.creatorId === current().creatorId ? [...before, { ...repair }] : before
      show(before.length > 0 && (repair || !warning) ? missed(repairs) : warning, repairs)
    },
    identityChanged: () => show(''),
    async click() {
      const asked = shown
      const { repairs } = asked
      if (repairs.length === 0 || asked.busy) return 'none'
      if (!repairs.every(isOwn)) {
        show('')
        return 'stale'
      }
      asked.busy = true
      draw()
      const left = await submitAll(repairs)
      if (shown !== asked) return 'stale'
      if (left.length > 0) {
        show(retry, left)
        return 'failed'
      }
      show(`Added ${subsWords(subsOf(repairs))} to the goal only. The timer was not changed.`)
      return 'done'
    },
  }
}
