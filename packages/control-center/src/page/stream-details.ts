import { element } from './asks.ts'
import { startPanels } from './panels.ts'

startPanels()

interface Draft {
  title?: string
  game?: string
}

/** QIV Tavrin leaves a draft for the creator here and then says that the choice changed. */
function takeDraft(creatorId: string): void {
  const draft = JSON.parse(localStorage.getItem(`qiv-stream-details-draft:${creatorId}`) ?? '{}') as Draft
  put('detailTitle', draft.title)
  put('detailGame', draft.game)
}

function put(id: string, text: string | undefined): void {
  if (!text) return
  const input = element<HTMLInputElement>(id)
  input.value = text
  // So that the form counts as edited and keeps the draft until it is saved.
  input.dispatchEvent(new Event('input', { bubbles: true }))
}

element<HTMLSelectElement>('detailCreator').addEventListener('change', ({ currentTarget }) =>
  takeDraft((currentTarget as HTMLSelectElement).value),
)
