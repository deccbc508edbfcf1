import type { AccountScope, Core } from '../../core/main/index.ts'
import type { Module } from '../../core/service-contract.ts'
import type { WidgetModules } from '../../overlay-studio/main/index.ts'

/** The switch of the community goal, on which every goal depends. */
export function goalModule({ list }: Pick<WidgetModules, 'list'>): Module | undefined {
  return list.find(({ id }) => id === 'goal')
}

/** The scope of the creator who is signed in. Throws the sentence for any other, now and whenever it is checked. */
export function ownScope({ account }: Pick<Core, 'account'>, creatorId: unknown, sentence: string): AccountScope {
  const scope = account.scope()
  const check = () => {
    if (!scope.creatorId || !scope.key || creatorId !== scope.creatorId || !scope.current()) throw new Error(sentence)
  }
  check()
  return { ...scope, check }
}
