import { beforeEach, expect, test, vi } from 'vitest'
import type { OpenOutput } from '../../../base/core/status.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { Editing } from '../../overlay-projects/editing.ts'
import { createFakeProjects } from '../../overlay-projects/fake-projects.ts'
import { withWidgetShown } from '../../overlay-projects/layout-items.ts'
import { projectOf } from '../../overlay-projects/project-layout.ts'
import { OnStream } from './on-stream.ts'
import { StudioWidgets } from './studio-widgets.ts'

const { shell, push } = openFakeWindow()
const widgets = new StudioWidgets()
widgets.provide('alert', { label: 'Alerts', help: '', modules: ['alerts'] })
widgets.provide('queue', { label: 'Queue', help: '' })
let editing: Editing
let onStream: OnStream

const open = (kind: OpenOutput['kind'], project = 'live', format: OpenOutput['format'] = 'landscape') => ({
  kind,
  project,
  format,
})
const alerts = (enabled: boolean) => [{ id: 'alerts', enabled, revision: '1', changedAt: null }] as const

beforeEach(async () => {
  localStorage.clear()
  push({ openOutputs: [], widgetModules: [] })
  editing = new Editing(createFakeProjects())
  editing.creatorChanged('ada')
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  onStream = new OnStream({ status: shell.status, editing, widgets })
})

const notYet = 'Your streaming software doesn’t show it yet.'

test.each([
  ['no source is open', [], notYet],
  ['the page that draws it is open', [open('alerts-giveaways')], ''],
  ['only another page is', [open('foreground')], notYet],
  ['a source of an earlier release shows the open project', [open('alerts-giveaways', '')], ''],
  [
    'a project without it is on stream',
    [open('alerts-giveaways', 'brb')],
    'Viewers don’t see it yet: it isn’t on “Be Right Back”.',
  ],
  ['the source’s project was deleted', [open('alerts-giveaways', 'gone')], notYet],
])('viewers see alerts only on a page that draws them: %s', (_, openOutputs, unseen) => {
  push({ openOutputs })
  expect(onStream.unseen('alert')).toBe(unseen)
})

test('what is switched off is seen nowhere', () => {
  push({ openOutputs: [open('alerts-giveaways')], widgetModules: [...alerts(false)] })
  expect(onStream.unseen('alert')).toBe('Viewers don’t see this while it is switched off.')
  push({ widgetModules: [...alerts(true)] })
  expect(onStream.unseen('alert')).toBe('')
})

test('a widget with a source of its own isn’t missed on the scenes', () => {
  const own = 'It is shown in a browser source of its own.'
  widgets.provide('subathon', { label: 'Timer', help: '', unseen: () => own })
  push({ openOutputs: [open('alerts-giveaways')] })
  expect([onStream.look('subathon'), onStream.unseen('subathon')]).toEqual(['switched off', own])
})

test('of a project that isn’t on stream, the creator learns which one is', () => {
  push({ openOutputs: [open('foreground'), open('alerts-giveaways')] })
  expect([onStream.unseenProject(), onStream.layoutFor('queue').id]).toEqual(['', 'live'])
  editing.open('starting')
  const named = 'Your streaming software shows “Live”.'
  expect([onStream.unseenProject(), onStream.layoutFor('queue').id]).toEqual([named, 'live'])
  editing.open('live', 'portrait')
  expect(onStream.unseenProject()).toBe(notYet)
  // With the software closed, a widget stays on the project that has it, and a new one goes where the game is.
  push({ openOutputs: [] })
  editing.open('starting')
  expect([onStream.layoutFor('alert').id, onStream.layoutFor('queue').id]).toEqual(['live', 'live'])
})

test('with the sources of all scenes open, a widget is where viewers see it, and a new one where they look at the game', () => {
  push({ openOutputs: [open('foreground'), open('foreground', 'ending'), open('alerts-giveaways', 'ending')] })
  editing.change((layout) => withWidgetShown(layout, 'goal', true))
  editing.open('ending')
  editing.change((layout) => withWidgetShown(layout, 'goal', false))
  expect(onStream.layoutFor('goal').id).toBe('live')
  // Nobody has the page open on which the game's scene would show it.
  expect(onStream.layoutFor('poll').id).toBe('ending')
  push({ openOutputs: [open('alerts-giveaways'), open('alerts-giveaways', 'ending')] })
  expect(onStream.layoutFor('poll').id).toBe('live')
})

test('what viewers see is changed on the project that they see', () => {
  push({ openOutputs: [open('foreground')] })
  editing.open('starting')
  onStream.editingFor('goal').change(() => ({ goalLabel: 'Cake' }))
  const label = (project: string) => projectOf(editing.config, project).formatLayouts.landscape.goalLabel
  expect([label('live'), label('starting')]).toEqual(['Cake', 'Community goal'])
  expect(editing.project.id).toBe('starting')
})

test('the assistant’s own stream shows the scenes that it began with, whatever streaming software has open beside it', () => {
  const notFrom = (project: string) => `Viewers don’t see it yet: it isn’t on “${project}”.`
  const fromTheNext = 'Viewers see this from your next stream.'
  const { config } = editing
  const begun = { ...config, scenes: config.scenes.filter(({ id }) => id === 'live') }
  push({ openOutputs: [open('foreground', 'ending')] })
  onStream.setOnAir({ projects: begun, formats: ['landscape'] })
  expect([onStream.unseen('alert'), onStream.unseen('queue')]).toEqual(['', notFrom('Live')])
  const goal = () => onStream.editingFor('goal')
  const label = ({ goalLabel }: { goalLabel: string }) => goalLabel
  expect(goal().held(label)).toBe('')
  goal().change(() => ({ goalLabel: 'Cake' }))
  expect(goal().held(label)).toBe(fromTheNext)
  editing.open('ending')
  expect(onStream.unseenProject()).toBe('Your stream shows “Live”.')
  editing.change((layout) => withWidgetShown(layout, 'queue', true))
  expect(onStream.unseen('queue')).toBe(notFrom('Live'))
  editing.open('live')
  editing.change((layout) => withWidgetShown(layout, 'queue', true))
  expect([onStream.unseen('queue'), onStream.unseenProject()]).toEqual([fromTheNext, fromTheNext])
  // What is over in a moment isn't seen from the next stream on.
  expect(onStream.missed('queue')).toBe('Viewers don’t see it: your stream goes on as it began.')
  expect([onStream.missed('alert'), onStream.headline('alert', 'your alerts')]).toEqual([
    '',
    'Your stream shows your alerts',
  ])
  // Whoever streams without other software isn't asked for it before the next one.
  push({ openOutputs: [] })
  onStream.setOnAir(undefined)
  expect([onStream.unseen('alert'), onStream.unseenProject()]).toEqual([fromTheNext, fromTheNext])
  push({ openOutputs: [open('foreground')] })
  push({ openOutputs: [] })
  expect(onStream.unseen('alert')).toBe(notYet)
})

test('a snapshot that brings no news costs nobody anything', () => {
  push({ openOutputs: [open('foreground')] })
  const [keep, heard] = [vi.spyOn(Storage.prototype, 'setItem'), vi.fn()]
  onStream.onChange(heard)
  push({ detail: 'Something else has changed.' })
  expect([keep.mock.calls, heard.mock.calls]).toEqual([[], []])
  push({ openOutputs: [] })
  expect(heard).toHaveBeenCalledOnce()
})
