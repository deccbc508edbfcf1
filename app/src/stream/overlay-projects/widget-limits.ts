/** What a creator may choose for a widget on the canvas, in percent of it; the border in whole pixels. */
export const widgetLimits = {
  position: { least: 0, most: 100 },
  width: { least: 8, most: 100 },
  /** Whoever wants less of a widget hides it. */
  opacity: { least: 5, most: 100 },
  border: { least: 1, most: 16 },
} as const
