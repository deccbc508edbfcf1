/** What the main window keeps on this computer, as JSON under a key. */
export interface PageStorage {
  /** The stored value; nothing when there is none, or none that can be read. */
  read(key: string): unknown
  /** Answers false when the value could not be kept. */
  write(key: string, value: unknown): boolean
}
