/*
 * Keeps one element for each viewer on the stage and tells the browser where it should go.
 * `update` brings the guests in line with the newest view: it removes, adds, arranges, then hands
 * each its new state. In roam mode a timer asks `CrowdWalk` for the next walks, while in
 * stationary mode the crowd stands in rows. Nothing can be placed until the resize observer has
 * reported a width, so the first arrangement may come after the first update. The scene draws the
 * figures, and `readableNames` picks the names that show.
 */
import './crowd-stage.css'
import { element } from '../element.ts'
import { lessMotion } from '../less-motion.ts'
import { createArcadeCrowdArt } from './arcade-crowd-art.ts'
import { createArcadeCrowdScene } from './arcade-crowd-scene.ts'
import { BEAT, CrowdWalk } from './crowd-walk.ts'
import { type NameTag, readableNames } from './readable-names.ts'
import { type CrowdMember, type CrowdView, MOST_ON_STAGE } from './tavrin-looks.ts'

/**
 * In milliseconds, counted from when a member enters or last reacts.
 */
const NEWS = 6000
/**
 * How long an element stays for its way out, in milliseconds.
 */
const LEAVING = 350
const DEPTHS = 3
/** Of a member's width: what one takes in a row, what a row behind shows, and what lies below the feet. */
const CELL = 1.25
const ROW = 0.8
const MOST_ROWS = 3

/**
 * `x` is where the member was last sent, not where it is during a walk; for that, ask `walk.at`.
 * `tagWidth` is 0 until it has been measured.
 */
interface Guest {
  member: CrowdMember
  readonly root: HTMLElement
  readonly box: HTMLElement
  readonly tag: HTMLElement
  x: number
  row: number
  tagWidth: number
  tagShown: boolean
  tagSince: number
  newsAt: number
}

export interface CrowdStage {
  /** `artWidth`: how wide a member is, in pixels. */
  update(view: CrowdView, artWidth: number): void
  dispose(): void
}

/** Lets the crowd walk about in `host`. All movement is the browser's own; this only says where to. */
export function createCrowdStage(host: HTMLElement): CrowdStage {
  const still = lessMotion()
  const root = element('div', { class: 'vt-stage' })
  host.append(root)
  const scene = createArcadeCrowdScene(createArcadeCrowdArt())
  const walk = new CrowdWalk()
  const guests = new Map<number, Guest>()
  let view: CrowdView | undefined
  let size = 0
  // Zero means not known yet, and `arrange`, `settle` and the timer all wait for it.
  let width = 0
  let timer: ReturnType<typeof setInterval> | undefined

  function enter(member: CrowdMember, now: number): Guest {
    const tag = element('span', { class: 'vt-name', dir: 'auto', text: member.name })
    const figure = element('div', { class: 'vt-figure' }, element('div', { class: 'vt-art', 'aria-hidden': 'true' }))
    const box = element('div', { class: 'vt-body' }, element('i', { class: 'vt-shadow' }), figure)
    const made = element('div', { class: 'vt-member', 'data-slot': String(member.slot) }, box, tag)
    // Nobody blinks or breathes in step.
    made.style.setProperty('--own', `${-((member.slot * 1.37) % 5).toFixed(2)}s`)
    root.append(made)
    const row = member.slot % DEPTHS
    const guest = { member, root: made, box, tag, x: 0, row, tagWidth: 0, tagShown: false, tagSince: 0, newsAt: now }
    guests.set(member.slot, guest)
    return guest
  }

  // The guest is forgotten at once, but its element stays a moment longer. The slot is therefore
  // free for somebody else while the old figure is still going out.
  function leave({ member, root: gone }: Guest): void {
    guests.delete(member.slot)
    walk.leave(member.slot)
    gone.dataset.phase = 'out'
    setTimeout(() => gone.remove(), LEAVING)
  }

  /** Puts a member at a place, or on its way there. */
  function place(guest: Guest, from: number, to: number, duration: number): void {
    const { style } = guest.root
    // Without a distance there is no direction, so the member keeps facing the way it did.
    if (from !== to) guest.box.dataset.faces = to < from ? 'left' : 'right'
    style.transitionDuration = `${duration}ms`
    style.transform = `translateX(${to.toFixed(1)}px)`
    guest.x = to
  }

  // Only an explicit false keeps a member in place; one that says nothing about `roaming` walks.
  const roams = ({ member }: Guest) => view?.movement === 'roam' && member.roaming !== false && !still.matches

  // May be called at every beat, since the scene makes a new picture only when something in the
  // look has changed.
  function draw(guest: Guest, now: number): void {
    const { slot } = guest.member
    const walks = roams(guest) && walk.walks(slot, now) && guest.member.reaction === 'idle'
    scene.show(guest.box, { ...guest.member, walks, behind: guest.row > 0 }, guests.size, still.matches)
  }

  // A smaller row stands further in front: row 0 gets a z-index of 3, row 2 gets 1. `up` is a
  // share of the member's width and becomes pixels here.
  function setDepth(guest: Guest, row: number, up: number, scale: number): void {
    guest.row = row
    guest.root.style.zIndex = String(DEPTHS - row)
    guest.box.style.setProperty('--up', `${(-up * size).toFixed(1)}px`)
    guest.box.style.setProperty('--scale', String(scale))
  }

  /** Gives a member that walks about a place of its own, where there is room. */
  function settle(guest: Guest, now: number): void {
    // The slot fixes the depth, so a member keeps it through every new arrangement. Slot 5 has
    // depth 2: raised by 0.14 of its width and drawn at 0.86 of its size.
    const { slot } = guest.member
    const { to } = walk.enter(slot, now)
    const depth = slot % DEPTHS
    place(guest, to, to, 0)
    setDepth(guest, depth, depth * 0.07, 1 - depth * 0.07)
  }

  /** In rows, as for a picture of a team. */
  function lineUp(): void {
    const all = [...guests.values()]
    // As many as fit side by side, but enough that three rows will do. At a width of 1000 and
    // members of 100, 8 would fit; 30 members need 10 in a row, so they move closer, to 100 each
    // instead of 125.
    const inRow = Math.max(1, Math.floor(width / (CELL * size)), Math.ceil(all.length / MOST_ROWS))
    const rows = Math.ceil(all.length / inRow)
    for (const [index, guest] of all.entries()) {
      const row = Math.floor(index / inRow)
      // The last row may be shorter. Its own count centres it, and the limit on `cell` keeps a few
      // members from spreading over the whole stage.
      const mates = Math.min(inRow, all.length - row * inRow)
      const cell = Math.min(width / mates, CELL * size * 1.3)
      const x = width / 2 + ((index % inRow) - (mates - 1) / 2) * cell
      place(guest, x, x, 400)
      setDepth(guest, row, row * ROW, 1)
    }
    // Makes room for the rows behind: three rows give 1 + 2 × 0.8 × 0.78, about 2.25.
    root.style.setProperty('--rows', String(1 + (rows - 1) * ROW * 0.78))
  }

  function nameTags(now: number): void {
    const tags = [...guests.values()].map((guest): NameTag => {
      const { member, tagWidth, tagShown, tagSince, newsAt } = guest
      // Somebody may be halfway through a walk, so the place is worked out for this moment.
      const own = view?.movement === 'roam' ? walk.at(member.slot, now) : guest.x
      // At the end of the stage a name stays whole, beside its viewer.
      const x = Math.max(tagWidth / 2, Math.min(own, width - tagWidth / 2))
      // A tag 80 wide whose owner stands at 10 is centred at 40 instead, so it is moved 30 aside.
      guest.tag.style.setProperty('--aside', `${(x - own).toFixed(1)}px`)
      const news = now - newsAt < NEWS
      return { slot: member.slot, x, width: tagWidth + size * 0.3, news, shown: tagShown, since: tagSince }
    })
    // With names turned off nobody is in the set, and the loop below hides the tags still showing.
    const readable = view?.names ? readableNames(tags, now) : new Set<number>()
    for (const guest of guests.values()) {
      const shown = readable.has(guest.member.slot)
      // `tagSince` must keep the time of the last switch, so it is left alone when nothing
      // changes.
      if (shown === guest.tagShown) continue
      guest.tagShown = shown
      guest.tagSince = now
      guest.tag.dataset.shown = String(shown)
    }
  }

  function tick(): void {
    const now = performance.now()
    for (const guest of guests.values()) {
      const { slot, reaction } = guest.member
      if (!roams(guest) || reaction !== 'idle') continue
      // A new walk is handed to the browser as one transition over its whole duration. Drawing
      // follows even without one, because a member that has just arrived has to change from
      // walking to standing.
      const next = walk.next(slot, now)
      if (next) place(guest, next.from, next.to, next.endsAt - next.startsAt)
      draw(guest, now)
    }
    nameTags(now)
  }

  /** Only while somebody could see it. */
  function run(): void {
    // Can be called after any change: it starts the timer only if there is none, and stops it only
    // if there is one.
    const runs = width > 0 && !document.hidden && guests.size > 0
    if (runs && timer === undefined) timer = setInterval(tick, BEAT)
    if (runs || timer === undefined) return
    clearInterval(timer)
    timer = undefined
  }

  function take(guest: Guest, member: CrowdMember, now: number): void {
    // Compared before `guest.member` is replaced, or a new reaction could not be told from one
    // already seen.
    const reacts = member.reaction !== 'idle' && member.reactionAt !== guest.member.reactionAt
    const stops = member.reaction !== 'idle' || member.roaming === false
    guest.member = member
    if (reacts) guest.newsAt = now
    // A reaction or a ban on roaming ends the walk under way. The zero duration cuts off the
    // running transition, so the member stands where the walk was stopped.
    if (view?.movement === 'roam' && stops && walk.walks(member.slot, now)) {
      const { to } = walk.stop(member.slot, now)
      place(guest, to, to, 0)
    }
    draw(guest, now)
  }

  function arrange(now: number): void {
    if (!view || width === 0) return
    // Comes before `settle`, which asks the walk for places within this room.
    walk.setRoom(width, size)
    if (view.movement === 'stationary') lineUp()
    else {
      root.style.setProperty('--rows', '1')
      for (const guest of guests.values()) settle(guest, now)
    }
    // The names are weighed by width, so they are measured first.
    measureTags()
    nameTags(now)
  }

  /** All at once: each reading after a change would lay out the page anew. */
  function measureTags(): void {
    for (const guest of guests.values()) guest.tagWidth = guest.tag.offsetWidth
  }

  function update(next: CrowdView, artWidth: number): void {
    const now = performance.now()
    // Has to be worked out before `view` and `size` take their new values.
    const moved = view?.movement !== next.movement || artWidth !== size
    view = next
    size = artWidth
    root.style.setProperty('--vt-art-width', `${artWidth}px`)
    const players = next.players.slice(0, MOST_ON_STAGE)
    // A crowd that begins anew counts its places from the start: somebody else may stand there already.
    const names = new Map(players.map(({ slot, name }) => [slot, name]))
    // A slot whose name has changed counts as left. Leaving comes before entering, because `came`
    // looks for slots that are free.
    const left = [...guests.values()].filter(({ member }) => names.get(member.slot) !== member.name)
    for (const guest of left) leave(guest)
    const came = players.filter(({ slot }) => !guests.has(slot)).map((member) => enter(member, now))
    // In rows, one member more or less shifts the others, so everybody is placed again. Those who
    // roam keep their places, and only newcomers get one.
    if (moved || (next.movement === 'stationary' && came.length + left.length > 0)) arrange(now)
    else if (width > 0 && came.length > 0) {
      for (const guest of came) settle(guest, now)
      measureTags()
    }
    // Every player on the stage has a guest by now, and places are set before a reaction may stop
    // a walk.
    for (const member of players) take(guests.get(member.slot)!, member, now)
    if (width > 0) nameTags(now)
    run()
  }

  const observer = new ResizeObserver(() => {
    const next = root.clientWidth
    // A change of height alone ends here; `lineUp` can cause one through `--rows`, and must not
    // set off another arrangement.
    if (next === width) return
    width = next
    arrange(performance.now())
    run()
  })
  observer.observe(root)
  document.addEventListener('visibilitychange', run)

  return {
    update,
    dispose() {
      // Timer, observer and listener go first, so that nothing calls back into a stage that has
      // been taken down.
      clearInterval(timer)
      observer.disconnect()
      document.removeEventListener('visibilitychange', run)
      scene.dispose()
      root.remove()
    },
  }
}
