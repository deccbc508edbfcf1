/** Whoever wrote or gave something, as their platform names them. What isn't known is left out. */
export interface Viewer {
  name: string
  platform?: string
  /** The account's number, and its own name: several viewers can go by one shown name. */
  id?: string
  account?: string
  /** When they did it, in ISO time. */
  at?: string
}
