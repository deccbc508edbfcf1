export interface WidgetReadiness {
  paired: boolean
  /** Nothing as long as nobody knows. */
  enabled: boolean | undefined
  /** It is set up in the Project Editor. */
  editorHome: boolean
}

/** What the creator does next to get a widget on stream. */
export function widgetNextStep({ paired, enabled, editorHome }: WidgetReadiness): string {
  if (!paired) return 'Next: connect this computer to customize.'
  if (enabled === undefined) return 'Checking widget availability…'
  if (!enabled) return 'Next: enable this widget. Your saved design is kept.'
  return editorHome
    ? 'Next: open Project Editor to arrange and privately preview your design.'
    : 'Next: review Settings, then add or show this widget in Project Editor.'
}
