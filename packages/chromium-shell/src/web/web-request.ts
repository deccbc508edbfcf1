import type Electron from 'electron'

type Details = Pick<Electron.OnBeforeSendHeadersListenerDetails, 'id' | 'url' | 'method' | 'requestHeaders'> & {
  webContentsId: number
  resourceType: string
}
type Reply = { cancel?: boolean; redirectURL?: string; requestHeaders?: Record<string, string | string[]> }
type Listener = (details: Details, callback: (reply: Reply) => void) => void
type Rule = { filter: Electron.WebRequestFilter; listener: Listener }
type Call = [listener: Listener | null] | [filter: Electron.WebRequestFilter, listener: Listener | null]

export interface Verdict {
  cancel: boolean
  url: string
  headers: Record<string, string | string[]>
}

function matches(pattern: string, url: string): boolean {
  if (pattern === '<all_urls>') return true
  const source = pattern.replace(/[.+?^${}()|[\]\\]/g, '\\$&').replaceAll('*', '.*')
  return new RegExp(`^${source}$`).test(url)
}

function concerns(
  { urls, excludeUrls = [], types }: Electron.WebRequestFilter,
  { url, resourceType }: Details,
): boolean {
  if (types && !(types as string[]).includes(resourceType)) return false
  if (excludeUrls.some((pattern) => matches(pattern, url))) return false
  return urls.length === 0 || urls.some((pattern) => matches(pattern, url))
}

/** The rules that an app sets for the requests of a session's pages. */
export class WebRequest {
  readonly #changed: () => void
  #request: Rule | undefined
  #headers: Rule | undefined

  constructor(changed: () => void) {
    this.#changed = changed
  }

  get active(): boolean {
    return Boolean(this.#request ?? this.#headers)
  }

  onBeforeRequest(...call: Call): void {
    this.#request = this.#rule(call)
    this.#changed()
  }

  onBeforeSendHeaders(...call: Call): void {
    this.#headers = this.#rule(call)
    this.#changed()
  }

  async judge(details: Details): Promise<Verdict> {
    const { cancel = false, redirectURL } = await this.#ask(this.#request, details)
    if (cancel || redirectURL) return { cancel, url: redirectURL ?? details.url, headers: details.requestHeaders }
    const reply = await this.#ask(this.#headers, details)
    return { cancel: reply.cancel ?? false, url: details.url, headers: reply.requestHeaders ?? details.requestHeaders }
  }

  #rule(call: Call): Rule | undefined {
    const listener = call.at(-1) as Listener | null
    const filter = call.length === 2 ? call[0] : { urls: [] }
    return listener ? { filter, listener } : undefined
  }

  #ask(rule: Rule | undefined, details: Details): Promise<Reply> | Reply {
    if (!rule || !concerns(rule.filter, details)) return {}
    return new Promise((reply) => rule.listener(details, reply))
  }
}
