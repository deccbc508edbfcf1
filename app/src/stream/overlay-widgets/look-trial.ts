/*
 * Collects what somebody tries on a scene and works out the scene that would come of it. The
 * constructor takes the offered items and a baseline from the scene; `move` and `changeBorder`
 * then record only what differs from the saved values, and drop a record once it no longer does.
 * So an entry in either map means a change, which `changed`, `changedItems` and `changesOf` rely
 * on. `proposed` turns the entries into a design proposal and has it reviewed against the same
 * scene and baseline.
 */
import type { OverlayStudioTheme } from '../overlay-projects/layout-record.ts'
import {
  type DesignWidgetId,
  type OverlayDesignPlacement,
  prepareOverlayDesignRequest,
  reviewOverlayDesignProposal,
} from '../overlay-projects/overlay-design-proposal.ts'
import { normalizeOverlayBorder, type OverlayBorder } from '../overlay-projects/overlay-item-style.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioWidgetPlacement,
} from '../overlay-projects/widget-placement.ts'

export type Place = Pick<OverlayStudioWidgetPlacement, 'xPercent' | 'yPercent' | 'widthPercent' | 'opacity'>

/** Nearer than a control can show. */
const SAME = 0.0005

/**
 * Compares as text, so the keys have to stand in the same order, as they do in what `border` gives
 * out.
 */
const sameBorder = (one: OverlayBorder, other: OverlayBorder) => JSON.stringify(one) === JSON.stringify(other)

/** What a creator tries on a project: another theme, and other places and borders. The project stays as it is. */
export class LookTrial {
  /** Empty while the project keeps its design, which covers every theme. */
  theme: OverlayStudioTheme | ''
  /**
   * The theme at the start, in the same terms as `theme`: empty where a design covers it.
   */
  readonly #worn: OverlayStudioTheme | ''
  readonly #scene: OverlayStudioScene
  readonly #offered: readonly OverlayDesignPlacement[]
  readonly #baseline: string
  readonly #borders = new Map<DesignWidgetId, OverlayBorder>()
  readonly #places = new Map<DesignWidgetId, Partial<Place>>()

  constructor(scene: OverlayStudioScene) {
    const { baseline, request } = prepareOverlayDesignRequest(scene)
    this.#scene = scene
    this.#baseline = baseline
    this.#offered = request.widgets
    this.#worn = scene.design ? '' : scene.theme
    this.theme = this.#worn
  }

  /** The items that may be changed. */
  get items(): DesignWidgetId[] {
    return this.#offered.map(({ id }) => id)
  }

  /** In the order in which they were changed, borders first. */
  get changedItems(): DesignWidgetId[] {
    // An item with both a border and a place is listed once, where its border stands.
    return [...new Set([...this.#borders.keys(), ...this.#places.keys()])]
  }

  get changed(): boolean {
    return this.theme !== this.#worn || this.changedItems.length > 0
  }

  border(id: DesignWidgetId): OverlayBorder {
    return this.#borders.get(id) ?? normalizeOverlayBorder(this.#saved(id))
  }

  place(id: DesignWidgetId): Place {
    const { xPercent, yPercent, widthPercent, opacity } = this.#saved(id)
    // The edits come last, so that they win over the saved values.
    return { xPercent, yPercent, widthPercent, opacity, ...this.#places.get(id) }
  }

  changeBorder(id: DesignWidgetId, border: OverlayBorder): void {
    if (sameBorder(border, normalizeOverlayBorder(this.#saved(id)))) this.#borders.delete(id)
    else this.#borders.set(id, border)
  }

  move(id: DesignWidgetId, key: keyof Place, value: number): void {
    // Takes the earlier edit of this one key out and leaves those of the others.
    const { [key]: _, ...others } = this.#places.get(id) ?? {}
    // With 50 saved, 50.0003 is only 0.0003 away and counts as unchanged, while 50.001 is kept as
    // an edit.
    const edit = Math.abs(value - this.#saved(id)[key]) < SAME ? others : { ...others, [key]: value }
    if (Object.keys(edit).length > 0) this.#places.set(id, edit)
    else this.#places.delete(id)
  }

  reset(id: DesignWidgetId): void {
    this.#borders.delete(id)
    this.#places.delete(id)
  }

  /** What is different about an item, in words. */
  changesOf(id: DesignWidgetId): string[] {
    const place = this.#places.get(id) ?? {}
    const changes = {
      position: 'xPercent' in place || 'yPercent' in place,
      size: 'widthPercent' in place,
      opacity: 'opacity' in place,
      border: this.#borders.has(id),
    }
    return Object.entries(changes).flatMap(([name, is]) => (is ? [name] : []))
  }

  /** The project as it would look. */
  proposed(): OverlayStudioScene {
    const { canvasFormat } = this.#scene
    // In the order in which the items were offered, not the one in which they were changed.
    const changed = this.#offered.filter(({ id }) => this.changedItems.includes(id))
    const widgets = changed.map((offered) => {
      const { borderStyle, borderWidth, borderUseAccent, borderColor } = this.border(offered.id)
      // The colour is left out where the border uses the accent.
      const border = { style: borderStyle, width: borderWidth, ...(!borderUseAccent && { color: borderColor }) }
      return { ...offered, ...this.#places.get(offered.id), border }
    })
    // An empty theme becomes undefined, which `JSON.stringify` leaves out, so the proposal names
    // no theme and the design stays.
    const theme = this.theme || undefined
    const proposal = JSON.stringify({ version: 1, canvasFormat, theme, widgets })
    const { scene } = reviewOverlayDesignProposal(proposal, this.#scene, this.#baseline)
    // A design would cover the chosen theme.
    if (theme) delete scene.design
    return scene
  }

  #saved(id: DesignWidgetId): OverlayStudioWidgetPlacement {
    const { widgets, canvasFormat } = this.#scene
    // An item that the scene has no widget for is measured against its default placement.
    return widgets.find((widget) => widget.id === id) ?? defaultOverlayWidgetPlacement(id, canvasFormat)
  }
}
