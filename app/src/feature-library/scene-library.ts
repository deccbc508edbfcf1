/** The tabs of the "Add to scene" library, in their order. */
export const sceneLibraryTabs = { themes: 'Themes', pieces: 'Pieces', effects: 'Effects', widgets: 'Widgets' } as const

/** What a number of entries is called: one, and any other number. */
export const sceneLibraryNouns = {
  themes: ['theme', 'themes'],
  pieces: ['piece', 'pieces'],
  effects: ['effect', 'effects'],
  widgets: ['widget', 'widgets'],
  media: ['item', 'items'],
  all: ['result', 'results'],
} as const

type ControlValues = Readonly<Record<string, unknown>>

/** What these rules read of a project's design. */
export interface DesignInUse {
  collection: string
  seasonalScene?: boolean
  seasonalControls?: ControlValues
}

export interface SceneTheme {
  /** The design collection that it applies. */
  design: string
}

export interface SceneEffect {
  /** The design collection that it belongs to. */
  design: string
  /** The control that switches it. */
  control: string
  /** The control is a number; 0 means off. */
  amount: boolean
}

export function themeInUse<Theme extends SceneTheme>(
  design: DesignInUse | undefined,
  themes: readonly Theme[],
): Theme | undefined {
  return themes.find((theme) => theme.design === design?.collection)
}

/** `defaults` are the controls of the effect's collection where the design sets none. */
export function effectOn(
  { design: collection, control, amount }: SceneEffect,
  design: DesignInUse | undefined,
  defaults: ControlValues,
): boolean {
  if (design?.collection !== collection || design.seasonalScene !== true) return false
  const value = { ...defaults, ...design.seasonalControls }[control]
  return amount ? typeof value === 'number' && value > 0 : value === true
}

/** Adding the effect changes the project's theme. */
export function effectSwitchesTheme({ design: collection }: SceneEffect, design: DesignInUse | undefined): boolean {
  return design?.collection !== collection
}
