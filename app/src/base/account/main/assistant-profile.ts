import { createHash } from 'node:crypto'
import { isDeepStrictEqual } from 'node:util'
import { Listeners } from '../../core/listeners.ts'
import type { Core } from '../../core/main/index.ts'
import { isRecord, text } from '../../core/normalize.ts'
import type { Profile } from '../../core/service-contract.ts'
import { normalizeProfile } from '../tavrin-profile.ts'

const DEFAULT_NAME = 'Tavrin'
const newProfile = normalizeProfile({})

/** The assistant's name and profile, as the service last sent them, with a protected copy for the next start. */
export class AssistantProfile {
  tavrinName = DEFAULT_NAME
  /** Empty until the service, or the copy of an earlier run, has told it. */
  tavrinProfile: Partial<Profile> = {}
  /** The service sent the profile, changed or not. */
  readonly refreshed = new Listeners<Partial<Profile>>()
  readonly #core: Pick<Core, 'settings' | 'storage'>

  constructor(core: Pick<Core, 'settings' | 'storage'>) {
    this.#core = core
  }

  /** What to go by: the settings of a new profile stand in while the creator's own aren't known. */
  get inForce(): Profile {
    return { ...newProfile, ...this.tavrinProfile }
  }

  /** Takes over what an answer of the service says of the profile; what it leaves out stays. */
  async take(profile: unknown, name?: unknown): Promise<void> {
    if (isRecord(profile)) this.tavrinProfile = normalizeProfile(profile)
    this.tavrinName = text(name, 60).trim() || this.tavrinName
    await this.cacheTavrinProfile()
    await this.refreshed.tell(this.tavrinProfile)
  }

  /**
   * For an answer that carries the profile beside something else: call it before asking, and what it gives once the
   * answer is there. It tells whether that profile is news, since one that arrived meanwhile is the newer one.
   */
  asking(): () => boolean {
    const known = this.tavrinProfile
    return () => this.tavrinProfile === known
  }

  /** The same for an answer that comes so often that only a change is taken over. Answers whether there was one. */
  askingOften(): (profile: Profile | undefined) => Promise<boolean> {
    const isNews = this.asking()
    return async (profile) => {
      if (!profile || !isNews() || isDeepStrictEqual(profile, this.tavrinProfile)) return false
      await this.take(profile)
      return true
    }
  }

  /** Shows the copy of an earlier run, but only to the creator whom it belongs to. */
  restore(): void {
    const { settings, storage } = this.#core
    if (!settings.saved?.creatorId) return
    this.tavrinName = settings.saved.cachedTavrinName || DEFAULT_NAME
    const profile = storage.reveal(settings.saved.cachedProfileEncrypted ?? '')
    if (!profile) return
    try {
      this.tavrinProfile = normalizeProfile(JSON.parse(profile))
    } catch {
      // A damaged copy is worth nothing; the next check-in brings the profile.
    }
  }

  forget(): void {
    this.tavrinName = DEFAULT_NAME
    this.tavrinProfile = {}
  }

  async cacheTavrinProfile(): Promise<void> {
    const { settings, storage } = this.#core
    if (!settings.saved || !storage.available()) return
    const profile = JSON.stringify(this.tavrinProfile)
    const cachedProfileHash = createHash('sha256').update(`${this.tavrinName}\n${profile}`).digest('hex')
    if (settings.saved.cachedProfileHash === cachedProfileHash) return
    const saving = settings.change({
      cachedTavrinName: this.tavrinName,
      cachedProfileEncrypted: storage.protect(profile),
      cachedProfileHash,
    })
    await saving.catch((error) => console.error('The assistant profile could not be kept for the next start.', error))
  }
}
