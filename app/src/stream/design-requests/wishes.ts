/*
 * Turns a creator's sentence into a proposed layout by fixed rules. `readClauses` splits the text,
 * and one `Wish` carries out the clauses in order on a `Composition`, remembering what “it” means
 * and what has been decided so far, so a later clause can build on an earlier one or clash with
 * it. Afterwards `demandKept` checks the items that were to stay, `makeRoom` learns which places
 * were named, and the proposal is taken from the composition. A clause that can't be carried out
 * throws, so the caller gets either the whole wish or none of it.
 */
import type {
  DesignWidgetId,
  OverlayDesignPlacement,
  OverlayDesignProposal,
  OverlayDesignRequest,
} from '../overlay-projects/overlay-design-proposal.ts'
import type { Layout } from './arrangements.ts'
import { Composition } from './composition.ts'
import { fitBox } from './fit-box.ts'
import type { ItemChange } from './item-changes.ts'
import { makeRoom } from './make-room.ts'
import { beside, isHeard, itemChanges, relative, settled } from './wish-changes.ts'
import { type Clause, quoted, readClauses, UnclearWish } from './wish-clauses.ts'

/** Most items are called what their id says. */
const names: Partial<Record<DesignWidgetId, string>> = {
  creator: 'banner',
  events: 'event feed',
  entry: 'giveaway entry',
  gameplay: 'game',
}
const nameOf = (id: DesignWidgetId) => names[id] ?? id

/** Their pictures come from elsewhere. */
const guides: readonly DesignWidgetId[] = ['camera', 'gameplay']

const unswitched = (name: string) =>
  `The ${name} can’t be shown or hidden by words, so nothing changed. Take it away with the ⋯ beside it in the scene’s list, or bring it back with “Add to scene”.`

/**
 * These texts may say that nothing changed because they are thrown before any proposal is
 * returned. A message used after that point would have to be worded differently.
 */
const unclear = {
  nothing:
    'Say what you would like to change, such as “move chat to the top right”. To keep what you see, press Apply.',
  item: (text: string) =>
    `Which item do you mean with “${quoted(text)}”? Nothing changed. Try “make the camera bigger”.`,
  change: (text: string) =>
    `What should become of “${quoted(text)}”? Nothing changed. Say where it goes, how large it is, or how it looks.`,
  both: (text: string) =>
    `“${quoted(text)}” doesn’t go with the rest of what you asked for, so nothing changed. Choose one of them.`,
  foreign: (name: string) => `The ${name} can’t be arranged by words yet, so nothing changed. Drag it on the canvas.`,
  collection: (name: string) =>
    `${name} is a whole design: find it with “Add to scene”, under Themes. Nothing changed.`,
  project:
    'A whole project changes by its theme: neon, glass, clean, bold, soft, purple or your brand. Nothing changed.',
  absent: (id: DesignWidgetId) => `The ${nameOf(id)} is locked or not on this project, so nothing changed.`,
  // The two guides get a text of their own: “hide the camera” points to where the picture comes
  // from, “hide the alerts” to the scene's list.
  noSwitch: (id: DesignWidgetId) =>
    guides.includes(id)
      ? `Only a place is kept for the ${nameOf(id)} here, so nothing changed. Show or hide its picture where you stream from.`
      : unswitched(nameOf(id)),
} as const

export interface Wished {
  proposal: OverlayDesignProposal
  /** What the next wish means by "it". */
  about: readonly DesignWidgetId[]
}

/** Whether a clause asks for something that can be done: no border fades, and not everything fits into one corner. */
function goesTogether(clause: Clause, changes: readonly ItemChange[]): boolean {
  // “Show the goal” yields no change of place or look, so the word itself has to count as a
  // request.
  const asks = changes.length > 0 || clause.has('show')
  const fades = clause.has('fade') || clause.all('set').some(({ what }) => what === 'opacity')
  const dresses = clause.all('style').every(({ style }) => style.look || style.colour)
  // “Everything to the left” is fine, since the items keep their heights. A centre or a hyphenated
  // corner would bring them all to one spot.
  const piles = clause.has('everything') && clause.all('area').some(({ area }) => /center|-/.test(area))
  // A clause must either hide or ask for something, never both or neither. “Move the camera” does
  // neither and is refused here.
  return asks !== clause.hidesItems && dresses && !piles && !(fades && clause.has('border'))
}

/** Carries out a wish, clause by clause, on a layout that nobody sees before all of it is done. */
class Wish {
  readonly composition: Composition
  about: readonly DesignWidgetId[] = []
  /** The items whose place was named. */
  readonly put = new Set<DesignWidgetId>()
  readonly #request: OverlayDesignRequest
  /**
   * The layout that “put it back” returns to; `#request` is the one just before this wish.
   */
  readonly #first: OverlayDesignRequest
  #earlier: readonly DesignWidgetId[]
  /**
   * Grows with each clause, while `about` is replaced, so “everything else” can leave out more
   * than the last item.
   */
  #spokenOf: readonly DesignWidgetId[] = []
  /** What this wish has settled so far, of which item or of the project. */
  readonly #settled = new Map<string, unknown>()
  readonly #kept = new Map<DesignWidgetId, string>()
  #text = ''

  constructor(request: OverlayDesignRequest, earlier: readonly DesignWidgetId[], first: OverlayDesignRequest) {
    this.#first = first
    this.#request = request
    this.composition = new Composition(request)
    this.#earlier = earlier
  }

  carryOut(clause: Clause): void {
    this.#text = clause.text
    // Just noted here and checked at the end, because a later clause could still touch the item.
    if (clause.has('keep')) {
      for (const { id } of clause.all('item')) this.#kept.set(id, clause.text)
      return
    }
    const [foreign] = clause.all('foreign')
    if (foreign) throw new UnclearWish((clause.has('show', 'hide') ? unswitched : unclear.foreign)(foreign.name))
    const [collection] = clause.all('collection')
    if (collection) throw new UnclearWish(unclear.collection(collection.name))
    const [layout] = clause.all('layout')
    // The order of these cases matters. A layout is taken out first and its remaining words come
    // back through this method; a theme for the whole project comes before anything that needs an
    // item.
    if (layout) this.#arrange(layout.layout, clause)
    else if (this.#isAboutProject(clause)) this.#dress(clause)
    else if (!isHeard(clause)) throw new UnclearWish(unclear.change(clause.text))
    else if (clause.has('swap')) this.#swap(clause)
    else if (clause.has('relation')) this.#placeBeside(clause)
    else this.#change(clause)
  }

  /** What was to stay as it is has to. */
  demandKept(): void {
    for (const [id, text] of this.#kept) {
      // Compared as JSON, so any difference in the item counts, and not just its place.
      const [before, now] = [this.#request.widgets, this.composition.items].map((all) =>
        JSON.stringify(all.find((item) => item.id === id)),
      )
      if (before !== now) throw new UnclearWish(unclear.both(text))
    }
  }

  /** A wish that asks for two things of which only one can be has to choose. */
  #settle(of: string, settles: Readonly<Record<string, unknown>>): void {
    // Keys look like “chat opacity” or “project theme”. Saying the same thing twice is fine; neon
    // followed by glass throws. Values are compared by identity, so an object passes a second time
    // only if it is the same one.
    for (const [what, value] of Object.entries(settles)) {
      const key = `${of} ${what}`
      if (value === undefined) continue
      if ((this.#settled.get(key) ?? value) !== value) throw new UnclearWish(unclear.both(this.#text))
      this.#settled.set(key, value)
    }
  }

  /** "A gaming layout without the goal." */
  #arrange(layout: Layout, clause: Clause): void {
    this.#settle('project', { layout })
    // Has to come before the rest of the clause, or the arrangement would undo what “without the
    // chat” or “with a big camera” asks for.
    this.composition.arrange(layout)
    const rest = clause.without('layout', 'project', 'it', 'everything')
    // Items that are merely named, with nothing said about them, are to be seen in the new layout.
    if (rest.onlyNames) for (const { id } of rest.all('item')) this.#show(id)
    else if (rest.has('item')) this.carryOut(rest)
    else if (rest.has('style')) this.#dress(rest)
    else if (!rest.words.every(({ is }) => is === 'show')) throw new UnclearWish(unclear.change(clause.text))
  }

  #isAboutProject(clause: Clause): boolean {
    const themed = clause.all('style').some(({ style }) => style.theme)
    // With an item in mind, “make it neon” is about its border; with none, it is about the theme.
    const named =
      clause.has('item', 'border') || this.about.length > 0 || (clause.has('it') && this.#earlier.length > 0)
    return themed && !clause.has('hide') && (clause.has('project') || !named)
  }

  #dress(clause: Clause): void {
    const themes = clause.all('style').map(({ style }) => style.theme)
    const [theme] = themes
    const others = clause.words.some(({ is }) => !['style', 'project', 'it', 'everything', 'show'].includes(is))
    if (themes.length > 1 || others) throw new UnclearWish(unclear.change(clause.text))
    this.#settle('project', { theme })
    this.composition.theme = theme
    // What follows without a name is about the project as well.
    this.#earlier = []
  }

  #swap(clause: Clause): void {
    // Exactly two items can trade places; one or three are refused.
    const [one, other, third] = clause.all('item').map(({ id }) => this.#find(id))
    if (!one || !other || third) throw new UnclearWish(unclear.change(clause.text))
    const goTo = (item: OverlayDesignPlacement, { xPercent, yPercent }: OverlayDesignPlacement) =>
      this.composition.change(item.id, (own, format) => fitBox({ ...own, xPercent, yPercent }, format))
    goTo(one, other)
    // `one` was read before the first move, so it still has to hold the old place here. Each item
    // keeps its own width and is fitted to the canvas again.
    goTo(other, one)
    this.#speakOf([one.id, other.id])
  }

  #placeBeside(clause: Clause): void {
    const at = clause.words.findIndex(({ is }) => is === 'relation')
    const [relation] = clause.all('relation')
    // In “chat under the camera”, the camera is the anchor and the chat moves. In “put it under
    // the camera”, no item comes before the relation, so the item spoken of last moves.
    const isNamed = clause.words.slice(0, at).some(({ is }) => is === 'item')
    // "Chat below it."
    const after = clause.words.slice(at).find((word) => word.is === 'item')?.id ?? (isNamed && this.#meant(clause)[0])
    const named = clause.all('item').filter(({ id }) => id !== after)
    // “Chat below the chat” leaves nothing to move once the anchor is taken out.
    const besideItself = isNamed && named.length === 0
    if (!after || !relation || besideItself || clause.has('everything'))
      throw new UnclearWish(unclear.change(clause.text))
    const targets = named.length > 0 ? named.map(({ id }) => id) : this.#meant(clause)
    for (const id of targets) {
      this.#show(id)
      this.composition.change(id, beside(this.#find(after), relation.to))
    }
    this.#speakOf(targets)
  }

  #change(clause: Clause): void {
    const targets = this.#targets(clause)
    const changes = itemChanges(clause)
    if (!goesTogether(clause, changes)) throw new UnclearWish(unclear.change(clause.text))
    // “Hide everything but the chat” also brings the chat back if it was hidden.
    if (clause.hidesItems && clause.has('except')) for (const { id } of clause.all('item')) this.#show(id)
    // For “everything”, only relative words are settled for each item, so another clause can still
    // give one of them a different look.
    const settling = clause.words.filter(({ is }) => !clause.has('everything') || relative.includes(is))
    for (const id of targets) {
      for (const word of settling) this.#settle(id, settled(word, clause))
      this.#changeItem(id, clause, changes)
    }
    const named = clause.all('item').map(({ id }) => id)
    // "Hide everything but the chat, and make it bigger."
    this.#speakOf(clause.has('except') && named.length > 0 ? named : targets)
  }

  #changeItem(id: DesignWidgetId, clause: Clause, changes: readonly ItemChange[]): void {
    if (clause.hidesItems) this.#switch(id, false)
    else if (!clause.has('everything') || clause.has('show')) this.#show(id, changes.length === 0)
    // A placement from before replaces all other changes of the clause. Without one, the changes
    // apply, which lead to the usual place.
    const before = clause.has('back') && this.#asItWas(id)
    for (const change of before ? [() => before] : changes) this.composition.change(id, change)
    if (clause.has('area', 'across')) this.put.add(id)
  }

  #targets(clause: Clause): readonly DesignWidgetId[] {
    const others = clause.has('except')
    const items = clause.all('item').map(({ id }) => id)
    const named = others && items.length === 0 && clause.has('it') ? this.#allMeant(clause) : items
    if (others && !(clause.has('everything') && named.length > 0)) throw new UnclearWish(unclear.change(clause.text))
    // An item named twice is changed once, so “bigger” doesn't add up.
    if (named.length > 0 && !others) return [...new Set(named)]
    if (!clause.has('everything')) return this.#meant(clause)
    // Showing or hiding everything reaches the items that have a switch, hidden ones included. Any
    // other change reaches what isn't switched off, with the camera and the game among them.
    const switched = clause.has('show', 'hide') && !clause.has('border', 'style')
    const all = this.composition.items.filter(({ enabled }) => (switched ? enabled !== undefined : enabled !== false))
    return all.map(({ id }) => id).filter((id) => !named.includes(id))
  }

  #speakOf(ids: readonly DesignWidgetId[]): void {
    this.about = ids
    this.#spokenOf = [...this.#spokenOf, ...ids]
  }

  /** "Everything else" leaves out all that this wish has named. */
  #allMeant(clause: Clause): readonly DesignWidgetId[] {
    return this.#spokenOf.length > 0 ? this.#spokenOf : this.#meant(clause)
  }

  /** Whatever the creator spoke of last. */
  #meant(clause: Clause): readonly DesignWidgetId[] {
    const meant = this.about.length > 0 ? this.about : this.#earlier
    // Comes before the check for an empty list, so “make the overlay red” is told about themes and
    // not asked which item is meant.
    if (clause.has('project') && !clause.has('it', 'border')) throw new UnclearWish(unclear.project)
    if (meant.length === 0) throw new UnclearWish(unclear.item(clause.text))
    return meant
  }

  /** Nothing for an item that was never changed: its usual place is meant then. */
  #asItWas(id: DesignWidgetId): OverlayDesignPlacement | undefined {
    const before = this.#first.widgets.find((item) => item.id === id)
    return JSON.stringify(before) === JSON.stringify(this.#request.widgets.find((item) => item.id === id))
      ? undefined
      : before
  }

  #find(id: DesignWidgetId): OverlayDesignPlacement {
    const item = this.composition.items.find((each) => each.id === id)
    if (!item) throw new UnclearWish(unclear.absent(id))
    return item
  }

  #switch(id: DesignWidgetId, on: boolean): void {
    // `undefined` means that the item has no switch at all, which is not the same as `false`,
    // switched off.
    if (this.#find(id).enabled === undefined) throw new UnclearWish(unclear.noSwitch(id))
    this.composition.switch(id, on)
  }

  /** Whoever places an item wants to see it there. */
  #show(id: DesignWidgetId, asked = false): void {
    const { enabled, opacity } = this.#find(id)
    // If this wish has already settled that the item is hidden, this throws instead of quietly
    // showing it again.
    if (this.#settled.has(`${id} shown`)) this.#settle(id, { shown: true })
    // A camera without a switch can be moved without complaint, because the switch is used only
    // when asked for or needed.
    if (asked || enabled === false || opacity === undefined) this.#switch(id, true)
  }
}

/** Where no countdown runs, the subathon's is meant. */
const TIMER = /(?<!\b(?:countdown|starting soon|subathon) )\btimer\b/gi

/**
 * What a creator's own words come to, without any model. Throws an `UnclearWish` unless all of it is understood; `earlier`
 * is what they spoke of before, and `first` the layout as it was then.
 */
export function readWishes(
  prompt: string,
  request: OverlayDesignRequest,
  earlier: readonly DesignWidgetId[] = [],
  first = request,
): Wished {
  // True as well if the layout has no countdown. Otherwise a bare “timer” becomes “subathon
  // timer”, while “countdown timer” is left as it is.
  const counts = request.widgets.every(({ id, enabled }) => id !== 'countdown' || enabled)
  const clauses = readClauses(counts ? prompt : prompt.replace(TIMER, 'subathon timer'))
  // Also true for a prompt that yields no clause at all.
  if (clauses.every((clause) => clause.has('keep'))) throw new UnclearWish(unclear.nothing)
  const wish = new Wish(request, earlier, first)
  for (const clause of clauses) wish.carryOut(clause)
  // Comes before `makeRoom`, so only what the clauses did counts against an item that was to be
  // kept.
  wish.demandKept()
  makeRoom(wish.composition, request, wish.put)
  // A wish about the theme alone speaks of no item, so “it” goes on meaning what it meant before.
  return { proposal: wish.composition.proposal(), about: wish.about.length > 0 ? wish.about : earlier }
}
