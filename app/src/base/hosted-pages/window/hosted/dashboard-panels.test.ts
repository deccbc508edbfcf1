/*
 * Checks which dashboard panels stay visible for each task, on a small page rebuilt before every
 * test. `shown` lists the visible panels in page order, and `dialect` tells where the dialect
 * block stands and whether it is hidden. The tests call the functions repeatedly and one after
 * another, since each call works on what the last one left behind.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { focusHostedTask, showHostedStreamWorkspace } from './dashboard-panels.ts'

// The points panel starts hidden, so a result without it shows that nothing revealed it by
// mistake. The dialect block is the direct parent of its button, which is how the code finds it.
beforeEach(() => {
  document.body.innerHTML = `
    <p id="areaIntroduction">Everything</p>
    <section class="panel" id="giveaways"><h2>Prize</h2><input id="giveawayPrizeName"></section>
    <section class="panel" id="points" hidden><h2>Points</h2><button id="pointSave"></button></section>
    <section class="panel" id="tavrin"><h2>Tavrin</h2><button id="saveTavrin"></button>
      <div id="dialect"><button id="saveDialect"></button></div></section>
    <section class="panel" id="memory"><h2>Memory</h2><button id="saveMemory"></button></section>
    <section class="panel" id="alerts"><h2>Alerts</h2><button id="saveAlertSettings"></button></section>
    <div id="incomingRaidSettings"></div>`
})

const shown = () => [...document.querySelectorAll<HTMLElement>('.panel:not([hidden])')].map(({ id }) => id)
const dialect = () => {
  const block = document.getElementById('dialect')!
  return [block.parentElement?.id, block.hidden]
}

describe('focusHostedTask', () => {
  test('leaves one task on the page, however often it is asked', () => {
    expect(focusHostedTask('giveaways')).toBe(true)
    expect(shown()).toEqual(['giveaways'])
    // Plays a page that has hidden the panel again; asking once more has to bring it back.
    document.getElementById('giveaways')!.hidden = true
    focusHostedTask('giveaways')
    expect(shown()).toEqual(['giveaways'])
    expect(document.querySelector('[data-control-area="giveaways"] h2')?.textContent).toBe('Giveaways')
  })

  test('leaves out of the chat’s page what has a page of its own', () => {
    expect(focusHostedTask('chat-automation')).toBe(true)
    // This route has no panel of its own: the assistant's two panels go, the rest stays as it was,
    // and the answer is still true.
    expect(shown()).toEqual(['giveaways', 'alerts'])
  })

  test('edits the dialect with what the assistant learns, and takes it back', () => {
    // The order matters: learning moves the block out of the personality panel, so the second call
    // has something to take back.
    focusHostedTask('tavrin-learning')
    expect(dialect()).toEqual(['memory', false])
    focusHostedTask('tavrin-personality')
    expect(dialect()).toEqual(['tavrin', true])
  })

  // The recovery task is known, but no heading here reads “Profile recovery”, so it answers false
  // before hiding anything. The overlay editor isn't in the table, which counts as nothing to do
  // and answers true.
  test.each([
    ['tavrin-recovery', false],
    ['overlay-editor', true],
  ])('changes nothing for %s', (route, answer) => {
    const before = shown()
    expect(focusHostedTask(route)).toBe(answer)
    expect(shown()).toEqual(before)
  })
})

describe('showHostedStreamWorkspace', () => {
  const introduction = () => document.getElementById('areaIntroduction')!.textContent

  test('leaves out the web alerts, which the desktop replaces', () => {
    expect(showHostedStreamWorkspace(false)).toBe(true)
    expect(shown()).toEqual(['giveaways', 'tavrin', 'memory'])
    expect(introduction()).toBe('Everything')
  })

  test('shows the existing web alert source alone', () => {
    // Hides the alerts first, so that the next call has to reveal them and not merely leave them
    // visible.
    showHostedStreamWorkspace(false)
    expect(showHostedStreamWorkspace(true)).toBe(true)
    expect(shown()).toEqual(['alerts'])
    expect(introduction()).toMatch(/^Manage your existing web alert source\./)
    // A second call must not save the replacement text as the page's own words, or “Everything”
    // couldn't come back below.
    showHostedStreamWorkspace(true)
    focusHostedTask('tavrin-personality')
    expect(introduction()).toBe('Everything')
  })

  test('only hides the raid settings where there are no alert settings', () => {
    document.getElementById('alerts')!.remove()
    const before = shown()
    expect(showHostedStreamWorkspace(true)).toBe(false)
    expect(shown()).toEqual(before)
    // The raid settings are hidden before the search for the alerts panel, so this holds even
    // though the answer is false.
    expect(document.getElementById('incomingRaidSettings')!.hidden).toBe(true)
  })
})
