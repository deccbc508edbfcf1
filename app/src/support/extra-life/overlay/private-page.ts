/** A page that nobody but the creator sees: it plays samples, and nothing that really happens. */
export function isPrivatePage({ protocol, search, pathname }: Location = location): boolean {
  const query = new URLSearchParams(search)
  const asked = query.get('preview') === '1' || query.get('editor') === '1'
  return asked || protocol === 'file:' || pathname.startsWith('/src/')
}
