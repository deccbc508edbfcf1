/*
 * Builds the card that lists what can be said and marks each example as ready or still needing
 * setup. Status, waiting questions and microphone mode are read through functions at the time of
 * drawing, so the owner only has to call renderCommandCenter after a change. Typing in the search
 * field and choosing a category lead to that same function. It compares a key of its inputs with
 * the last one drawn and leaves the list alone when they are equal.
 */
import { counted } from '../../../base/core/counted.ts'
import {
  createButton,
  createCard,
  createField,
  createStateWord,
  element,
  setClass,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { MicrophoneMode } from '../../listening/microphone-mode.ts'
import {
  type CommandStatus,
  commandAvailable,
  commandCategories,
  EVERY_CATEGORY,
  findCommands,
  type TavrinCommand,
  tavrinCommands,
} from '../tavrin-commands.ts'

export interface CommandGuide {
  readonly root: HTMLElement
  /** Cheap while nothing that it shows has changed. */
  renderCommandCenter(): void
}

/**
 * The first three are functions, not values, because the card outlives a single state and asks
 * anew on each render.
 */
export interface CommandGuideOptions {
  status(): CommandStatus | undefined
  questions(): number
  mode(): MicrophoneMode
  openMicrophone(): void
}

const TEST = 'press “Test one voice command” under Microphone & Commands, then say one.'
/**
 * The Record type demands a sentence for each microphone mode, so a new mode doesn't compile until
 * it has one.
 */
const ways: Readonly<Record<MicrophoneMode, string>> = {
  off: `Your Tavrin doesn’t listen for these now: ${TEST}`,
  clip: `Your Tavrin listens for “Clip that” alone. For the others, ${TEST}`,
  conversation: 'Call your Tavrin by its name, then say what you want.',
}

/** Everything that can be said, with what is still missing for it. */
export function createCommandGuide({ status, questions, mode, openMicrophone }: CommandGuideOptions): CommandGuide {
  let activeCommandCategory = EVERY_CATEGORY
  // Starts as an empty string, which no JSON text of an array can equal, so the first render
  // always draws.
  let commandCenterShown = ''
  const search = element('input', {
    id: 'commandSearch',
    type: 'search',
    autocomplete: 'off',
    placeholder: 'giveaway, scene, Twitch …',
    oninput: renderCommandCenter,
  })
  const filters = commandCategories.map((category) => {
    const choose = () => {
      activeCommandCategory = category
      renderCommandCenter()
    }
    return element('button', { class: 'quiet commandFilter', type: 'button', text: category, onclick: choose })
  })
  const how = element('p', { id: 'commandHow', class: 'help' })
  const microphone = createButton('Open Microphone & Commands', 'secondary', openMicrophone)
  const summary = element('p', { id: 'commandSummary', class: 'help', role: 'status' })
  const results = element('ul', { id: 'commandResults', class: 'rows' })

  // Asks for the status again instead of receiving it, and runs only from within a redraw.
  function createItem(command: TavrinCommand): HTMLElement {
    const ready = commandAvailable(command, status(), questions())
    const state = createStateWord(ready ? 'good' : 'quiet', ready ? 'Ready' : 'Needs setup')
    state.classList.add(ready ? 'commandReady' : 'commandNeedsSetup')
    return element(
      'li',
      { class: 'row commandItem' },
      element(
        'div',
        {},
        element('h4', { text: `“${command.example}”` }),
        element('p', { class: 'help', text: command.description }),
      ),
      state,
    )
  }

  function renderCommandCenter(): void {
    const [known, waiting] = [status(), questions()]
    // The hint and the button are set before the early return, because the mode is not part of the
    // key; below it, a change of mode alone would go unseen.
    setText(how, ways[mode()])
    show(microphone, mode() !== 'conversation')
    // Covers the whole catalogue, not just what is found, so the key also changes when a hidden
    // command becomes available.
    const available = tavrinCommands.map((command) => commandAvailable(command, known, waiting))
    const key = JSON.stringify([search.value, activeCommandCategory, available])
    if (key === commandCenterShown) return
    commandCenterShown = key
    for (const filter of filters) {
      // The button's text doubles as its category, so a label that differs from the category would
      // never be marked active.
      const active = filter.textContent === activeCommandCategory
      setClass(filter, 'active', active)
      filter.setAttribute('aria-pressed', String(active))
    }
    const found = findCommands(activeCommandCategory, search.value)
    setText(
      summary,
      found.length > 0
        ? `${counted(found.length, 'command example')}. Similar natural wording also works.`
        : 'No commands match that search.',
    )
    results.replaceChildren(...found.map(createItem))
  }

  // Must come after the elements above: the function itself is hoisted, but the constants it
  // touches can't be read before they are set.
  renderCommandCenter()
  return {
    root: createCard(
      {
        id: 'commandGuide',
        title: 'What you can say',
        findBy: 'voice commands, say, talk',
      },
      how,
      element('div', { class: 'actions' }, microphone),
      createField('Search commands', search),
      element('div', { id: 'commandFilters', class: 'filters', role: 'group', 'aria-label': 'Categories' }, ...filters),
      summary,
      results,
    ),
    renderCommandCenter,
  }
}
