/*
 * Draws a row of tabs for each sidebar group around the open page and keeps the rows in step with
 * the sidebar. A sync finds the marked button, walks up through its groups, sets classes on them
 * and redraws only if the outcome differs from the last drawing. The observer starts a sync when
 * entries, names or visibility change, but not when aria-current moves, so whoever marks another
 * page has to call sync afterwards.
 */
import { element, setAttribute, show } from '../../../page-tools/window/index.ts'
import { itemByKey } from './arrow-keys.ts'
import { navigationLabel } from './sidebar-entries.ts'

export interface WorkspaceSections {
  readonly root: HTMLElement
  sync(): void
  destroy(): void
}

const SHELL = 'creatorNavigationShell'

function groupAbove(element: Element | null | undefined): HTMLElement | null {
  // The search starts at the parent, so a group finds the one around it and not itself; otherwise
  // the loop in branch would never end.
  return element?.parentElement?.closest<HTMLElement>('[data-sidebar-group]') ?? null
}

/** The groups that hold the open page, the outermost first. */
function branch(current: HTMLElement | null): HTMLElement[] {
  const groups: HTMLElement[] = []
  for (let group = groupAbove(current); group; group = groupAbove(group)) groups.unshift(group)
  return groups
}

/**
 * Repeats the pages of the sidebar's open group as one row of tabs on the page itself. It has no routing of its own: it
 * mirrors the sidebar's buttons, and a choice goes through them.
 */
export function createWorkspaceSections(sidebar: HTMLElement, layoutChanged = () => {}): WorkspaceSections {
  const root = element('nav', {
    id: 'workspaceSections',
    class: 'workspaceSections',
    'aria-label': 'Workspace sections',
    hidden: true,
  })
  // The signature of the last drawing, which sync compares with the new one.
  let drawn: unknown[] = []
  document.body.classList.add(SHELL)

  function allowed(button: HTMLElement): boolean {
    // The walk stops below the sidebar, so hiding the sidebar as a whole does not empty the rows.
    for (let node: HTMLElement | null = button; node && node !== sidebar; node = node.parentElement) {
      if (node.hidden || node.dataset.featureHidden === 'true' || node.dataset.taskExcluded === 'true') return false
    }
    return true
  }

  function sectionsOf(group: HTMLElement): HTMLButtonElement[] {
    // A group's own button becomes a tab only if it is marked as a page; one that merely names the
    // group is left out.
    const own = group.querySelector<HTMLButtonElement>(':scope > [data-nav-page]')
    // Takes the pages directly in this group and the head button of each group nested in it. The
    // pages of a nested group stay out, as they get a row of their own.
    const pages = group.querySelectorAll<HTMLButtonElement>(
      ':scope > .navChildren > [data-nav-key], :scope > .navChildren > [data-sidebar-group] > [data-nav-key]',
    )
    return [...(own ? [own] : []), ...pages].filter(allowed)
  }

  function createSection(source: HTMLButtonElement, current: HTMLElement | null): HTMLElement {
    // Reads a class that sync sets on the nested groups, so sync has to update the classes before
    // it creates the tabs.
    const holdsCurrent = source !== current && source.parentElement?.classList.contains('containsActive') === true
    const section = element('button', {
      class: 'workspaceSectionButton',
      text: navigationLabel(source),
      disabled: source.disabled,
      onclick: () => source.click(),
    })
    section.classList.toggle('containsCurrent', holdsCurrent)
    setAttribute(section, 'aria-current', source === current ? 'page' : undefined)
    return section
  }

  function sync(): void {
    const current =
      sidebar.querySelector<HTMLElement>('[aria-current="page"]') ??
      sidebar.querySelector<HTMLElement>('[aria-current="location"]')
    const groups = branch(current)
    for (const group of sidebar.querySelectorAll<HTMLElement>('[data-sidebar-group]')) {
      // With no marked button, groups is empty and groups[0] is undefined, so both classes are
      // taken off every group.
      group.classList.toggle('workspaceActive', group === groups[0])
      group.classList.toggle('containsActive', groups.indexOf(group) > 0)
    }
    // A single tab would offer no choice, so its row is dropped.
    const rows = groups.map(sectionsOf).filter((row) => row.length > 1)
    // The 0 marks where a row begins. Without it, two rows of two tabs and one row of four with
    // the same labels would give equal signatures.
    const signature = [
      current,
      ...rows.flatMap((row) => [0, ...row.flatMap((one) => [navigationLabel(one), one.disabled])]),
    ]
    // Leaving early keeps the existing buttons, and with them the focus, and spares the caller a
    // needless layoutChanged.
    if (signature.length === drawn.length && signature.every((part, place) => part === drawn[place])) return
    drawn = signature
    root.replaceChildren(
      ...rows.map((row) =>
        element('div', { class: 'workspaceSectionRow' }, ...row.map((source) => createSection(source, current))),
      ),
    )
    show(root, rows.length > 0)
    layoutChanged()
  }

  root.addEventListener('keydown', (event) => {
    const next = itemByKey(event.key, [...root.querySelectorAll<HTMLElement>('button:not([disabled])')])
    if (!next) return
    event.preventDefault()
    next.focus()
  })

  // The classes that sync sets are not among the watched attributes, so it does not set itself off
  // again.
  const changes = new MutationObserver(sync)
  changes.observe(sidebar, {
    subtree: true,
    childList: true,
    attributeFilter: ['hidden', 'data-feature-hidden', 'data-task-excluded', 'aria-label', 'title', 'disabled'],
  })

  return {
    root,
    sync,
    destroy() {
      changes.disconnect()
      root.remove()
      for (const group of sidebar.querySelectorAll('.workspaceActive')) group.classList.remove('workspaceActive')
      document.body.classList.remove(SHELL)
    },
  }
}
