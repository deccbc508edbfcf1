import type { ModuleId } from '../../../base/core/service-contract.ts'
import { allowUnless } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'

/** Whether the creator has switched a feature off. */
export type FeatureOff = (id: ModuleId) => boolean

/** Lets a button begin something on stream, unless its project isn't there yet or there is a reason against it. */
export function allowStart(button: HTMLElement, { ready, words }: Pick<Editing, 'ready' | 'words'>, reason = ''): void {
  allowUnless(button, ready ? reason : words || 'Project settings are not ready yet.')
}
