/** The time of day as the creator's computer writes it; nothing for no moment. */
export function clockTime(moment: string | number | undefined): string {
  return moment ? new Date(moment).toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' }) : ''
}
