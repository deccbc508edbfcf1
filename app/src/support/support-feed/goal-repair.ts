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
  /** The repair that is offered now. */
  readonly pending: GoalRepair | undefined
  /** Shows how adding them went. */
  offer(warning?: string, repair?: GoalRepair): void
  /** Another creator, or none, is signed in. */
  identityChanged(): void
  /** Adds them to the goal alone. */
  click(): Promise<RepairResult>
}

const retry = 'The goal still could not save. Your timer is unchanged. Try Add to goal only again; it cannot add twice.'

export function subsWords(subs: number): string {
  return `${subs} ${subs === 1 ? 'sub' : 'subs'}`
}

export function createGoalRepair({ current, submit, render }: GoalRepairOptions): GoalRepairOffer {
  /** Replaced as a whole, so that a late answer knows that it isn't waited for. */
  let shown: { message: string; repair?: GoalRepair | undefined; busy: boolean } = { message: '', busy: false }

  function isOwn({ creatorId }: GoalRepair): boolean {
    const { creatorId: now, paired } = current()
    return paired && now === creatorId
  }

  function show(message: string, repair?: GoalRepair): void {
    shown = { message, repair, busy: false }
    draw()
  }

  function draw(): void {
    const { message, repair, busy } = shown
    render({ message, busy, canRepair: !busy && repair !== undefined && isOwn(repair) })
  }

  return {
    get pending() {
      return shown.repair
    },
    offer(warning = '', repair) {
      show(warning, repair && repair.creatorId === current().creatorId ? { ...repair } : undefined)
    },
    identityChanged: () => show(''),
    async click() {
      const asked = shown
      const { repair } = asked
      if (!repair || asked.busy) return 'none'
      if (!isOwn(repair)) {
        show('')
        return 'stale'
      }
      asked.busy = true
      draw()
      const saved = await submit(repair).then(
        () => true,
        () => false,
      )
      if (shown !== asked) return 'stale'
      if (saved) show(`Added ${subsWords(repair.subs)} to the goal only. The timer was not changed.`)
      else show(retry, repair)
      return saved ? 'done' : 'failed'
    },
  }
}
