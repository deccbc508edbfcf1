/*
 * Builds the settings for where a piece stands and in which formats it shows. Position and width
 * belong to the format that is open, while the choice of formats covers the whole piece. The form
 * therefore reads the open format from the editor each time, and writes either a place or the
 * visibility. Updating also words a note for a piece that this canvas does not show.
 */
import { createSliderField, element, setText, show } from '../../../../base/page-tools/window/index.ts'
import { canvasFormats } from '../../../overlay-projects/widget-placement.ts'
import { formatNames } from '../../../overlay-widgets/browser-source.ts'
import {
  type SceneKitPiece,
  sceneKitPieceShown,
  sceneKitPlacement,
  withPiecePlace,
  withPieceShown,
} from '../../../scenes/scene-kit.ts'
import type { ShowIn } from '../../scene-look.ts'
import type { EditorTools } from '../editor-tools.ts'
import { createShowInField } from '../show-in-field.ts'
import { createPieceForm, type PiecePart } from './piece-form.ts'

interface PlaceSettings {
  x: number
  y: number
  w: number
  /** Nothing for a piece that is hidden in both formats. */
  showIn: ShowIn | ''
}

/**
 * Turns visibility per format into one choice: two formats give `both`, a single one gives its own
 * name and none gives the empty choice. The 2 relies on `canvasFormats` having two entries.
 */
function shownIn(piece: SceneKitPiece): ShowIn | '' {
  const formats = canvasFormats.filter((format) => sceneKitPieceShown(piece, format))
  return formats.length === 2 ? 'both' : (formats[0] ?? '')
}

/** Where a piece stands in the open format, and in which formats it shows. */
export function createPiecePlacement(editor: EditorTools): PiecePart {
  const { editing } = editor
  const heading = element('h4')
  const note = element('p', { class: 'help', role: 'status' })
  // The least value differs by slider: a position may be 0, but a width stops at 2 so that the
  // piece cannot shrink to nothing.
  const slider = (label: string, least: number) => createSliderField(label, { least, most: 100, step: 1, unit: '%' })
  const fields = {
    x: slider('Across', 0),
    y: slider('Down', 0),
    w: slider('Width', 2),
    showIn: createShowInField<ShowIn | ''>(),
  }
  const updateFields = createPieceForm<PlaceSettings>(editor, {
    fields,
    read(piece) {
      const { x, y, w } = sceneKitPlacement(piece, editing.config.canvasFormat)
      return { x, y, w, showIn: shownIn(piece) }
    },
    write(piece, { showIn, ...place }) {
      const { canvasFormat } = editing.config
      // The edits lie over the full current placement. Moving only `x` to 30 thus keeps `y` and
      // `w`.
      if (!showIn) return withPiecePlace(piece, canvasFormat, { ...sceneKitPlacement(piece, canvasFormat), ...place })
      const isWanted = (format: string) => showIn === 'both' || showIn === format
      // Goes through each format, not just the chosen one, so that choosing Portrait also hides
      // the piece in Landscape.
      return canvasFormats.reduce((next, format) => withPieceShown(next, format, isWanted(format)), piece)
    },
    // Only a change of formats gets a sentence of its own here; moves and widths do not.
    say({ showIn }, label) {
      if (!showIn) return undefined
      const where = showIn === 'both' ? 'Landscape and Portrait' : `${formatNames[showIn]} only`
      return `${label} shows in ${where} · saving…`
    },
  })
  return {
    root: element('div', { class: 'inspectorPart' }, heading, note, ...Object.values(fields).map(({ root }) => root)),
    update(selected) {
      const { piece } = selected
      const { canvasFormat } = editing.config
      const where = formatNames[canvasFormat]
      // A piece that shows in the other format needs a switch of format, one that shows nowhere
      // needs a choice first.
      const way = shownIn(piece) ? 'Switch format to see it.' : 'Choose where it shows.'
      setText(heading, `Position in ${where}`)
      setText(note, `Not shown in ${where}, so it is not on this canvas. ${way}`)
      show(note, !sceneKitPieceShown(piece, canvasFormat))
      updateFields(selected)
    },
  }
}
