const STYLE = 'broadcastDetailsStyle'

/** Leaves of the control center's page only what the studio's dialog needs. Fails for another creator's details. */
export function showDetailsAlone(creatorId: string): true {
  const creator = document.getElementById('detailCreator') as HTMLSelectElement | null
  if (creator?.value !== creatorId) throw new Error('Creator changed.')
  if (document.getElementById(STYLE)) return true
  const style = document.createElement('style')
  style.id = STYLE
  style.textContent = `
    .workspace-bar, nav, main > header, main > h1, .mission-launcher, a[href], label:has(#detailCreator) { display: none !important }
    body, main { margin: 0 !important; padding-block: 0 !important }`
  document.head.append(style)
  return true
}
