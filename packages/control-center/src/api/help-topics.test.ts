/*
 * Checks that questions in everyday words lead to the right page of the app. Each row goes through
 * `helpWith`, and the task it names is turned into a route by the app's own `routeOfTask`, so a
 * topic whose task the app doesn't know fails here too. Several rows fit more than one topic and
 * thereby hold the order of the topics and their words in place.
 */
import { expect, test } from 'vitest'
import { routeOfTask } from '../../../../app/src/base/hosted-pages/desktop-tasks.ts'
import { helpWith } from './help-topics.ts'

test.each([
  ['How do I set up my first stream?', 'guided-setup'],
  ['How do I set up alerts?', 'alert-studio'],
  ['how can I get my alerts into OBS', 'overlay-output'],
  ['Where do I add a widget?', 'feature-library'],
  ['How do I change the colors of my overlay?', 'overlay-widgets'],
  ['My viewers see nothing', 'overlay-output'],
  ['Add a goal for a new microphone', 'goals'],
  ['How do I connect Twitch chat?', 'connections'],
  ['Change how my Tavrin speaks', 'tavrin-voice'],
  ['How do I start a poll?', 'shared-poll'],
  ['Can I play with my viewers?', 'viewer-game-queue'],
  ['How do I run a giveaway?', 'live'],
  ['Start a subathon', 'subathon'],
  ['How do I go live without OBS?', 'broadcast'],
  ['Where do I put my stream key?', 'broadcast'],
  ['How do I stop streaming?', 'broadcast'],
  ['Turn off the voice reading chat', 'community'],
  ['Stop reading chat aloud', 'community'],
  ['How do I ban somebody?', 'community'],
  ['Where do I see how it went?', 'after-stream'],
  ['What is the capital of Peru?', undefined],
])('“%s” leads to %s', (question, route) => {
  // The last row expects no route: no topic fits, so the empty task name is looked up instead.
  expect(routeOfTask(helpWith(question)?.nextAction?.desktopTask ?? '')).toBe(route)
})
