import type { Studio, StudioTools } from '../../overlay-studio/window/index.ts'
import type { StreamDesignSettings } from '../../stream-design/stream-design.ts'
import type { TryOn } from '../try-on.ts'

type Key = `${string}:${string}`

/** What the library needs of the editor that it stands in. */
export interface SceneLibraryOptions extends StudioTools {
  tryOn: TryOn
  chooseMedia: Studio['chooseMedia']
  /** Puts a widget, a picture or a video on the open canvas. Answers false where the creator is asked for something first. */
  place(key: Key): boolean
  /** Says what the last change of the project has added, and points to it. */
  added(words: string, key?: Key): void
  /** Says something that can't be taken back, and points to what it is about. */
  tell(words: string, key: Key): void
  /** Points to what is on the canvas already. */
  point(key: Key): void
  /** Opens the settings of a design. */
  customize(design: StreamDesignSettings): void
  /** The library was opened or closed. */
  toggled(open: boolean): void
}
