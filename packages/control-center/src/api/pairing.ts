/*
 * Connects computers to a creator in two ways: by a short code typed on the computer, or by a
 * browser request that the computer starts and then polls until the creator answers. Both end in a
 * saved device whose key is stored only as a hash. Codes and requests live in memory inside
 * createPairing, while devices and sessions go into the service's saved state. An approval also
 * opens a session, so its answer carries both a session id and a device token.
 */
import { randomInt, randomUUID } from 'node:crypto'
import { askedText } from '../asked.ts'
import { type Approval, SERVICE_SENTENCES } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import { type Answers, hashOf, newSecret, type Service } from '../service.ts'

/**
 * Ten minutes, used for pairing codes as well as browser requests.
 */
const REQUEST_LIFE = 10 * 60_000
const SESSION_LIFE = 30 * 86_400_000
const COMPUTERS_PER_CREATOR = 5
const SESSIONS_KEPT = 100
const WAITING_REQUESTS = 50
/**
 * Must keep matching the tokens that addDevice builds: the same prefix followed by exactly 43 word
 * characters or hyphens.
 */
const KEY = /^qivd_[\w-]{43}$/

/**
 * A request without an outcome is still waiting. A Refusal is stored as an outcome too, so that
 * polling can rethrow it.
 */
interface WaitingApproval {
  secretHash: string
  expiresAt: number
  outcome?: Approval | Refusal
}

export interface Pairing {
  answers: Answers<'/api/bridge/pair' | '/api/desktop-auth/start' | '/api/desktop-auth/status' | 'logout'>
  newCode(creator: Creator): { code: string; expiresAt: number }
  /** The code that the creator made last, while it works. */
  codeOf(creator: Creator): string
  /** The newest browser request that nobody has answered yet. */
  waitingRequest(): string | undefined
  isWaiting(requestId: string): boolean
  approve(requestId: string, creator: Creator): void
  refuse(requestId: string): void
  removeDevices(creator: Creator, id?: string): number
  signIn(creator: Creator): { sessionId: string; expiresAt: number }
}

export function createPairing(service: Service): Pairing {
  const { saved } = service
  const codes = new Map<string, { creatorId: string; expiresAt: number }>()
  const requests = new Map<string, WaitingApproval>()

  // The plain token leaves here once, in the return value. The saved entry holds its hash, so a
  // lost token can't be read back and the computer has to be paired again. At the limit it throws
  // before anything is changed.
  function addDevice(creator: Creator, name: string): string {
    if (saved.devices.filter(({ creatorId }) => creatorId === creator.id).length >= COMPUTERS_PER_CREATOR) {
      throw new Refusal(409, SERVICE_SENTENCES.tooManyComputers)
    }
    const token = `qivd_${newSecret()}`
    const now = new Date().toISOString()
    saved.devices.push({
      id: randomUUID(),
      name: name.trim().slice(0, 80) || 'Creator computer',
      creatorId: creator.id,
      keyHash: hashOf(token),
      connectedAt: now,
      lastSeenAt: now,
    })
    service.keep()
    return token
  }

  // Expired sessions are dropped on each sign-in, and then the newest 100 are kept across all
  // creators together. With 100 live sessions, one more pushes out the one that was added first.
  function signIn(creator: Creator) {
    const sessionId = newSecret()
    const expiresAt = Date.now() + SESSION_LIFE
    saved.sessions = [
      ...saved.sessions.filter((session) => session.expiresAt > Date.now()),
      { keyHash: hashOf(sessionId), creatorId: creator.id, expiresAt },
    ].slice(-SESSIONS_KEPT)
    service.keep()
    return { sessionId, expiresAt }
  }

  // An unknown id and an expired request get the same refusal, so a caller can't tell them apart.
  function requestOf(id: unknown): WaitingApproval {
    const request = requests.get(String(id))
    if (!request || request.expiresAt < Date.now()) throw new Refusal(410, SERVICE_SENTENCES.approvalExpired)
    return request
  }

  function connect(creator: Creator): Approval {
    const name = 'My streaming computer'
    // Comes before signIn, so that a creator with too many computers is refused before a session
    // is made.
    const token = addDevice(creator, name)
    return {
      status: 'approved',
      ...signIn(creator),
      account: { displayName: creator.name },
      device: { token, creatorId: creator.id, name },
    }
  }

  return {
    answers: {
      '/api/bridge/pair': (asked) => {
        const code = askedText(asked, 'code', 100, SERVICE_SENTENCES.wrongPairingCode).trim()
        const offer = codes.get(code)
        const creator = saved.creators.find(({ id }) => id === offer?.creatorId)
        if (!offer || !creator || offer.expiresAt < Date.now()) {
          throw new Refusal(400, SERVICE_SENTENCES.wrongPairingCode)
        }
        // The code is deleted only after the device was added. If addDevice refuses, the code
        // still works once the creator has removed a computer.
        const deviceToken = addDevice(creator, askedText(asked, 'deviceName', 1000))
        codes.delete(code)
        return { creatorId: creator.id, deviceToken }
      },

      '/api/desktop-auth/start': () => {
        const requestId = randomUUID()
        const secret = newSecret()
        const expiresAt = Date.now() + REQUEST_LIFE
        requests.set(requestId, { secretHash: hashOf(secret), expiresAt })
        // A Map iterates in insertion order, so its first key is the oldest request. The 51st
        // request pushes that one out, answered or not.
        if (requests.size > WAITING_REQUESTS) requests.delete(requests.keys().next().value!)
        return { requestId, secret, expiresAt, verificationUrl: `${service.origin}/approve?request=${requestId}` }
      },

      // An approval is answered until the request expires, so that a lost answer loses nothing.
      '/api/desktop-auth/status': (asked) => {
        const request = requestOf(asked.requestId)
        // Knowing the request id, which is part of the verification address, is not enough: the
        // secret went only to the computer that started the request. A wrong one is answered as if
        // the request had expired.
        if (request.secretHash !== hashOf(String(asked.secret))) {
          throw new Refusal(410, SERVICE_SENTENCES.approvalExpired)
        }
        if (request.outcome instanceof Refusal) throw request.outcome
        return request.outcome ?? { status: 'pending' }
      },

      logout: (_asked, { device }) => {
        saved.devices = saved.devices.filter(({ id }) => id !== device.id)
        service.keep()
        return {}
      },
    },

    newCode(creator) {
      let code = ''
      // Padding keeps each code at eight digits: 4217 becomes 00004217. A code that is still in
      // the map is drawn again, since setting it would hand one creator's code to another.
      do code = String(randomInt(100_000_000)).padStart(8, '0')
      while (codes.has(code))
      // Expired codes are swept out here, so the map shrinks only when a code is made or used.
      for (const [old, offer] of codes) if (offer.expiresAt < Date.now()) codes.delete(old)
      const expiresAt = Date.now() + REQUEST_LIFE
      codes.set(code, { creatorId: creator.id, expiresAt })
      return { code, expiresAt }
    },

    // Searches from the end because later entries are newer, and gives an empty string when no
    // code of this creator still works.
    codeOf: (creator) =>
      [...codes].findLast(([, offer]) => offer.creatorId === creator.id && offer.expiresAt > Date.now())?.[0] ?? '',

    waitingRequest: () =>
      [...requests].findLast(([, request]) => !request.outcome && request.expiresAt > Date.now())?.[0],

    isWaiting(requestId) {
      const request = requests.get(requestId)
      return !!request && !request.outcome && request.expiresAt > Date.now()
    },

    approve(requestId, creator) {
      const request = requestOf(requestId)
      // A second approval must not connect again, which would add another device and replace the
      // token that the computer may already have fetched.
      if (request.outcome) return
      try {
        request.outcome = connect(creator)
      } catch (error) {
        // A refusal, such as too many computers, becomes the final answer and reaches the polling
        // computer as well as the approving caller. Any other error leaves the request open, so it
        // can be approved again.
        if (error instanceof Refusal) request.outcome = error
        throw error
      }
    },

    refuse(requestId) {
      // The first answer stands: refusing after an approval changes nothing.
      requestOf(requestId).outcome ??= new Refusal(403, SERVICE_SENTENCES.approvalRefused)
    },

    removeDevices(creator, id) {
      const before = saved.devices.length
      // Devices of other creators are kept. Without an id, all of this creator's devices go; with
      // one, only that device does. The result is the number removed, 0 when the id matched
      // nothing.
      saved.devices = saved.devices.filter((device) => device.creatorId !== creator.id || (id && device.id !== id))
      service.keep()
      return before - saved.devices.length
    },

    signIn,
  }
}

/**
 * A missing header, another scheme or a malformed key all give an empty string, so callers have
 * one value to test for.
 */
export function bearerKey(header: string | undefined): string {
  const key = header?.startsWith('Bearer ') ? header.slice('Bearer '.length) : ''
  return KEY.test(key) ? key : ''
}
