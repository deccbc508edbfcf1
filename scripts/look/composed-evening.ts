/*
 * Composes made-up stream evenings from two numbers: which widgets are on, how long their texts
 * are, and the sponsor, charity, poll, queue, goals and gift they show. composeEvening starts one
 * set of dice and hands it from step to step, so the order of those steps is part of the result:
 * one roll more or less changes what comes after it. The smaller functions turn a size into
 * content that is short, usual or long. Only the times in the queue, the poll and the charity come
 * from the clock and differ between runs.
 */
import { type GameQueueState, newGameQueue, publicGameQueue } from '../../app/src/community/game-queue/game-queue.ts'
import { addWidgetToOverlayFormats } from '../../app/src/stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../app/src/stream/overlay-projects/overlay-project.ts'
import { createOverlayStarterProject, overlayStarters } from '../../app/src/stream/overlay-projects/overlay-starters.ts'
import {
  normalizeOverlayStudioAsset,
  type OverlayStudioAsset,
} from '../../app/src/stream/overlay-projects/overlay-studio-asset.ts'
import { readProjects } from '../../app/src/stream/overlay-projects/placed-projects.ts'
import { canvasFormats, type OverlayStudioWidgetId } from '../../app/src/stream/overlay-projects/widget-placement.ts'
import { streamDesignCollections } from '../../app/src/stream/stream-design/design-collections.ts'
import { addToGoal } from '../../app/src/support/goals/goal-counting.ts'
import { goalFromInput } from '../../app/src/support/goals/goal-form.ts'
import { newGoalSet } from '../../app/src/support/goals/goal-set.ts'
import { streamGoals } from '../../app/src/support/goals/stream-goals.ts'
import { newSubscriptionGoal } from '../../app/src/support/goals/subscription-goal.ts'
import { shareSponsorAcrossFormats } from '../../app/src/support/sponsors/sponsor-formats.ts'

/** The same numbers for the same seed. */
function createDice(start: number) {
  // Multiplying by an odd constant spreads neighbouring starts far apart, and two different 32-bit
  // starts never fall on the same state.
  let at = Math.imul(start, 0x9e3779b1) >>> 0
  // The state moves on by a fixed odd step, so it passes through all 2^32 values before it
  // repeats. The mixing works on a copy and never feeds back into the state.
  const roll = () => {
    at = (at + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(at ^ (at >>> 15), at | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    // The bit operations leave a signed number; `>>> 0` makes it 0 to 2^32 - 1, so the result can
    // be 0 but never 1. The index in pick relies on that to stay inside the list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  // With four entries a roll of 0.74 gives index 2. An empty list would give undefined in spite of
  // the type.
  const pick = <Each>(list: readonly Each[]): Each => list[Math.floor(roll() * list.length)]!
  // Each entry gets its place before the sorting starts, so the comparisons agree with each other
  // and a list of five uses exactly five rolls.
  const shuffled = <Each>(list: readonly Each[]): Each[] =>
    list
      .map((each) => ({ each, place: roll() }))
      .toSorted((one, other) => one.place - other.place)
      .map(({ each }) => each)
  return { roll, pick, shuffled }
}
type Dice = ReturnType<typeof createDice>

const sizes = ['short', 'usual', 'long'] as const
type Size = (typeof sizes)[number]

/** How often a widget is on. */
const popular: Partial<Record<OverlayStudioWidgetId, number>> = {
  ...{ chat: 0.9, events: 0.7, goal: 0.8, sponsor: 0.6, subathon: 0.35, charity: 0.45, poll: 0.4, queue: 0.35 },
  ...{ monthly: 0.35, ticker: 0.3, tavrins: 0.4, creator: 0.4, watermark: 0.15, 'donor-scroller': 0.15 },
}

/**
 * A long queue takes 4 + 12 names, which is why the long list has 16. Names also serve as keys
 * there, so they have to differ within a list.
 */
export const people: Record<Size, readonly string[]> = {
  short: ['Ada', 'Sam', 'Kim', 'Bo', 'Lu', 'Jo', 'Mia', 'Tom', 'Eva', 'Max', 'Ida', 'Ben'],
  usual: [
    ...['BigHeartBen', 'Robin', 'mara_codes', 'نجمة الليل', 'River Song', 'Jonas Weber', '夜狐 Fox', 'Avery', 'Skyler'],
    ...['NightOwl22', 'Pat', 'tea_and_games'],
  ],
  long: Array.from({ length: 16 }, (_, place) => `TheQuickestRiverQueenOfAll_${place + 10}`),
}
export const artwork = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 400"><rect width="800" height="400" rx="50" fill="#103f35"/>
<circle cx="200" cy="200" r="120" fill="#f4c95d"/></svg>`

/**
 * Uses five values of the dice whatever the size, in the order in which the literals below are
 * written. Moving a line that rolls changes the evening.
 */
function sponsorOf(id: string, size: Size, { roll, pick }: Dice): OverlayStudioAsset {
  const banner = {
    short: { name: 'Leaf', offer: '10% off', code: 'LEAF' },
    usual: { name: 'Northlight Tea', offer: '20% off your first box', code: 'ROBIN20' },
    long: {
      name: 'Northlight Tea and Coffee Company of Hamburg',
      offer: '20% off your first three boxes, and free shipping everywhere',
      code: 'ROBINPLAYS2026WINTER',
    },
  }[size]
  // The amounts reached so far are set by the same size in liveOf: 12_550 goes with 50_000, and
  // 12_845_050 with 100_000_000. Change them together.
  const goal = {
    ...{ enabled: roll() < 0.5, name: size === 'short' ? 'Tea' : 'Tea for everybody', reward: 'I drink chilli tea' },
    ...{ target: size === 'long' ? 100_000_000 : 50_000, style: pick(['card', 'slim', 'theme']) },
  }
  return normalizeOverlayStudioAsset({
    ...{ id, fileName: `${id}.png`, mimeType: 'image/png', sponsor: true, sponsorDetails: { goal } },
    sponsorBanner: {
      // The app begins with the compact one.
      ...{ composed: roll() < 0.9, portraitLayout: roll() < 0.7 ? 'compact' : 'wide', accent: '#24bd82' },
      ...{ ...banner, website: roll() < 0.7 ? 'https://northlight-tea.example/' : '' },
    },
  })!
}

function goalsOf(size: Size) {
  const counted = { metric: 'subs', reset: 'never', target: 100 }
  const labels = { short: [], usual: ['Pie face'], long: ['Pie face', 'A night of horror games', 'New chair'] }[size]
  // The id is set after the goal is built and counted, so it depends on the place alone and stays
  // the same between runs.
  const goals = labels.map((label, place) => ({
    ...addToGoal({ ...goalFromInput({ ...counted, label }, undefined, '2026-11'), id: `goal-${place}` }, 17),
  }))
  const set = newGoalSet()
  const lines = [{ kind: 'text' as const, text: 'Thank you all for being here tonight!' }]
  return streamGoals(newSubscriptionGoal(), { ...set, goals, ticker: { ...set.ticker, enabled: true, lines } })
}

function queueOf(size: Size) {
  const [called, waiting] = ({ short: [0, 2], usual: [1, 5], long: [4, 12] } as const)[size]
  // The second call starts where the first one ended, so nobody is called and waiting at once:
  // usual calls name 0 and lets names 1 to 5 wait.
  const inQueue = (from: number, count: number): GameQueueState['waiting'] =>
    people[size].slice(from, from + count).map((name) => ({ key: name, platform: 'twitch', userId: name, name }))
  return publicGameQueue({
    ...newGameQueue('one', new Date().toISOString()),
    ...{ enabled: true, mode: 'open', called: inQueue(0, called), waiting: inQueue(called, waiting) },
  })
}

function pollOf(size: Size, { roll }: Dice) {
  // The whole literal is evaluated before the size picks from it, so both rolls happen for a short
  // poll too. Usual gives 3 or 4 answers, long 5 to 10.
  const count = { short: 2, usual: 3 + Math.floor(roll() * 2), long: 5 + Math.floor(roll() * 6) }[size]
  const answers = [
    'Harbor',
    'Desert outpost',
    'Old town',
    'The sunken library',
    'Snow',
    'Mines',
    'Farm',
    'Sky',
    'Zoo',
    'Sea',
  ]
  const options = answers.slice(0, count).map((label, place) => ({ label, votes: place === 0 ? 612 : 40 }))
  const question = {
    short: 'Which map?',
    usual: 'Which map do we play next?',
    long: 'Which of these maps do we play after the break, until midnight?',
  }[size]
  // The total is fixed and not summed from the options, so the leader has 612 of 1000 with any
  // number of answers. The ten minutes count from composing, not from showing.
  return { question, options, total: 1000, status: 'open', visible: true, heard: true, endsAt: Date.now() + 600_000 }
}

function charityOf(size: Size, { pick }: Dice) {
  const [raised, target] = { short: [85, 500], usual: [1284.5, 2500], long: [1_284_567.5, 2_000_000] }[size]!
  // Listed twice, progress comes up in two of five evenings.
  return {
    layout: pick(['progress', 'progress', 'campaign', 'team', 'hospital']),
    progress: {
      ...{ status: 'fresh', message: '', name: 'Nova plays for kids', raised, target, updatedAt: Date.now() },
      ...{ campaignKey: 'participant:565475', donationCount: 48, hospitalName: 'Harbor Children’s Hospital' },
      donationUrl: 'https://www.extra-life.org/participants/565475/donate',
    },
  }
}

/** Something that a viewer gives, with the alert that thanks them. */
function giftOf(size: Size) {
  return {
    ...{ id: 1, platform: 'tiktok', eventType: 'Gift', durationSeconds: 60 },
    title: `${people[size][0]} sent ${size === 'short' ? '1 Rose' : '25 Roses'}`,
    message: size === 'long' ? 'Thank you for all these evenings, and good luck with the last boss tonight!' : '',
  }
}

const { scenes: fresh } = readProjects({})
/**
 * Functions, so that a starter project is created anew for each evening; live hands out the one
 * scene that was read above.
 */
const projects: Record<string, () => OverlayStudioScene> = {
  live: () => fresh.find(({ id }) => id === 'live')!,
  ...Object.fromEntries(
    overlayStarters.map((starter) => [starter.id, () => createOverlayStarterProject(starter, 'custom-1')]),
  ),
}
const looks = ['', ...streamDesignCollections.map(({ id }) => id)]

/** An evening that somebody puts together; the same one for the same numbers. */
export function composeEvening(seed: number, place: number) {
  // Evenings of different seeds start from different numbers as long as place stays below 10_007:
  // seed 2 and place 3 start from 20_017.
  const dice = createDice(seed * 10_007 + place)
  const { roll, pick, shuffled } = dice
  // Project and look follow the place, not the dice. With 5 projects and 4 looks, place 7 would
  // take entries 2 and 3, and the pairs would repeat after 20 places.
  const name = Object.keys(projects)[place % Object.keys(projects).length]!
  const look = looks[place % looks.length]!
  const ids = Object.keys(popular) as OverlayStudioWidgetId[]
  const on = shuffled(ids.filter((id) => roll() < popular[id]!))
  // Widgets that are off get a size too, because the sponsor, charity, poll, queue and goals below
  // are made in any case.
  const sizeOfWidget = Object.fromEntries(ids.map((id) => [id, pick(['short', 'usual', 'usual', 'long'] as const)]))
  // The number is too large for exact arithmetic with Number, hence BigInt, which throws if place
  // is not whole.
  const sponsor = sponsorOf(`${10_000_000_000_000_000_000n + BigInt(place)}`, sizeOfWidget.sponsor!, dice)
  // As somebody switches them on, one after the other.
  const project = on.reduce(
    (scene, id) =>
      id === 'sponsor'
        ? shareSponsorAcrossFormats(scene, sponsor)
        : addWidgetToOverlayFormats(scene, id, canvasFormats),
    projects[name]!(),
  )
  const charity = charityOf(sizeOfWidget.charity!, dice)
  const poll = pollOf(sizeOfWidget.poll!, dice)
  // The alert is not among the popular widgets, so it has no size until here.
  sizeOfWidget.alert = pick(['short', 'usual', 'usual', 'long'] as const)
  return {
    ...{ place, name, look, on, sizes: sizeOfWidget, sponsor, project, charity, poll },
    ...{
      queue: queueOf(sizeOfWidget.queue!),
      goals: goalsOf(sizeOfWidget.goal!),
      gift: roll() < 0.4 ? giftOf(sizeOfWidget.alert) : undefined,
    },
  }
}
export type Evening = ReturnType<typeof composeEvening>
