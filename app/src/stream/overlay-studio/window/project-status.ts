import { createStatusLine, type StatusLine } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'

export interface ProjectStatus extends StatusLine {
  /** For work that takes a while: says nothing to whoever has another project or account open by then. */
  aboutOpenProject(): StatusLine['say']
  /** Runs with every change of the card that it belongs to. */
  update(): void
}

/** Says what became of the open project, until another one is open. */
export function createProjectStatus(editing: Editing, id?: string): ProjectStatus {
  const status = createStatusLine(id)
  const openProject = () => JSON.stringify([editing.creator, editing.config.activeScene])
  let subject = ''
  return {
    ...status,
    aboutOpenProject() {
      const asked = openProject()
      return (words, state) => {
        if (asked === openProject()) status.say(words, state)
      }
    },
    update() {
      const open = openProject()
      if (open !== subject) status.say('')
      subject = open
    },
  }
}
