/**
 * Leaves a draft for the control center's page of stream details, which reads it when its creator is chosen. A draft
 * that the creator left there before stays, unless this one is to replace it.
 */
export function leaveDraft(creatorId: string, draft: { title: string; game: string }, replace: boolean): void {
  const key = `qiv-stream-details-draft:${creatorId}`
  if (replace || localStorage.getItem(key) === null) localStorage.setItem(key, JSON.stringify(draft))
  document.getElementById('detailCreator')?.dispatchEvent(new Event('change', { bubbles: true }))
}
