import { element } from './asks.ts'
import { fillFromDraft, startPanels } from './panels.ts'

startPanels()

interface Draft {
  title?: string
  game?: string
}

/** QIV Tavrin leaves a draft for the creator here and then says that the choice changed. */
function takeDraft(creatorId: string): void {
  const { title, game } = JSON.parse(localStorage.getItem(`qiv-stream-details-draft:${creatorId}`) ?? '{}') as Draft
  const form = element<HTMLInputElement>('detailTitle').form!
  if (title || game) fillFromDraft(form, { ...(title && { title }), ...(game && { game }) })
}

element<HTMLSelectElement>('detailCreator').addEventListener('change', ({ currentTarget }) =>
  takeDraft((currentTarget as HTMLSelectElement).value),
)
