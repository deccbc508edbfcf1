export interface NavigationControlEntry {
  id: string
  label: string
  keywords: string[]
  area?: string
  description: string
  route: string
  state: 'ready' | 'disabled'
  open(): void
}
