/*
 * Lets the creator try the reactions on a stage of made-up viewers. Movement, names and size
 * follow the desk's settings, while the reaction is kept here and never sent as an order. Both a
 * change in the desk and a pressed button end in `draw`, which updates the stage.
 */
import { createCrowdStage } from '@qiv/events/crowd/crowd-stage'
import type { CrowdReaction, CrowdView } from '@qiv/events/crowd/tavrin-looks'
import { tavrinSample } from '@qiv/events/crowd/tavrin-sample'
import { createButton, createCard, element } from '../../../base/page-tools/window/index.ts'
import type { CrowdDesk } from './crowd-desk.ts'

/**
 * The size at 100 percent: a setting of 150 gives 108.
 */
const MEMBER = 72
const REACTION = 3000
const reactions: readonly [CrowdReaction, string][] = [
  ['wave', 'Wave'],
  ['dance', 'Dance'],
  ['bow', 'Bow'],
  ['celebrate', 'Celebrate'],
  ['sit', 'Sit'],
  ['sleep', 'Sleep'],
]

/** Three made-up viewers, who do what the creator's own can do. */
export function createSampleCard(desk: CrowdDesk, standing: readonly HTMLElement[]): HTMLElement {
  const ground = element('div', { class: 'crowdSample', 'data-vt': 'sample' })
  const stage = createCrowdStage(ground)
  let sample: CrowdView = tavrinSample()
  let rest: ReturnType<typeof setTimeout> | undefined

  function draw(): void {
    // The defaults serve until settings are loaded, so the sample can be tried without a creator.
    const { sizePercent = 100, movement = 'roam', names = true } = desk.state?.settings ?? {}
    // The settings come after the sample, so as to replace its own values.
    stage.update({ ...sample, movement, names }, (MEMBER * sizePercent) / 100)
  }

  function react(reaction: CrowdReaction): void {
    // Without this, a dance begun two seconds after a wave would be cut short by the wave's timer
    // one second later.
    clearTimeout(rest)
    const players = sample.players.map((player) => ({ ...player, reaction, reactionAt: Date.now() }))
    sample = { ...sample, players }
    draw()
    // Rest sets no timer, or it would renew itself every three seconds.
    if (reaction !== 'idle') rest = setTimeout(() => react('idle'), REACTION)
  }

  desk.draws(draw)
  react('wave')
  return createCard(
    {
      title: 'Your viewers on stream',
      help: 'Everybody who chats gets a character of their own. It grows while they stay, and looks the same next week.',
      findBy: 'viewer tavrins, crowd, characters, !tavrin',
    },
    ...standing,
    ground,
    element(
      'div',
      { class: 'actions' },
      ...reactions.map(([reaction, label]) => createButton(label, 'quiet', () => react(reaction))),
    ),
  )
}
