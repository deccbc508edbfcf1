/*
 * Checks that a message stays while its project is open, disappears with it, and that a say
 * function taken earlier falls silent afterwards.
 */
import { expect, test } from 'vitest'
import type { Editing } from '../../overlay-projects/editing.ts'
import { createProjectStatus } from './project-status.ts'

test('what was said of a project goes with it, and a late answer keeps silent', () => {
  const editing = { creator: 'ann', config: { activeScene: 'live' } }
  const status = createProjectStatus(editing as Editing)
  const open = (activeScene: string, creator = 'ann') => {
    Object.assign(editing, { creator, config: { activeScene } })
    status.update()
  }
  open('live')
  const say = status.aboutOpenProject()
  say('Saved.')
  status.update()
  expect(status.root.textContent).toBe('Saved.')
  open('brb')
  say('Saved again.')
  expect(status.root.textContent).toBe('')
  // The project id is 'live' again, so only the other creator can keep the late answer quiet.
  open('live', 'ben')
  say('Saved again.')
  expect(status.root.textContent).toBe('')
})
