import { createHash, randomBytes, randomUUID } from 'node:crypto'
import type { ServiceAnswer, ServicePath, UnknownRecord } from './contract.ts'
import { type Creator, newCreator } from './creator.ts'
import { type Numbers, risingNumbers } from './numbers.ts'
import { Refusal } from './refusal.ts'
import { type Device, openSaved, type Saved } from './saved.ts'
import { type Feeds, newFeeds } from './stream/feeds.ts'
import { Fundraisers } from './stream/fundraisers.ts'

/** What every area of the service works with. */
export interface Service {
  /** New with every start. */
  readonly instanceId: string
  readonly folder: string
  readonly saved: Saved
  readonly numbers: Numbers
  readonly fundraisers: Fundraisers
  /** The https origin once the server listens. */
  origin: string
  /** Says that something changed that outlives a restart. */
  keep(): void
  feeds(creator: Creator): Feeds
  /** Empties every feed. */
  forget(): void
  close(): Promise<void>
}

export async function openService(folder: string): Promise<Service> {
  const file = await openSaved(folder, (saved) => {
    saved.lastNumber = numbers.last()
  })
  const numbers = risingNumbers(file.saved.lastNumber)
  const feeds = new Map<string, Feeds>()
  const fundraisers = new Fundraisers()
  return {
    instanceId: randomUUID(),
    folder,
    saved: file.saved,
    numbers,
    fundraisers,
    origin: '',
    keep: file.keep,
    feeds(creator) {
      const current = feeds.get(creator.id) ?? newFeeds()
      feeds.set(creator.id, current)
      return current
    },
    forget() {
      feeds.clear()
      fundraisers.clear()
    },
    close: file.close,
  }
}

/** True for the pages of this service, under either name that its certificate has. */
export function isOwnOrigin({ origin }: Service, asked: string | undefined): boolean {
  return asked === origin || asked === origin.replace('127.0.0.1', 'localhost')
}

const MOST_CREATORS = 50

/** The creator of that name; a new name makes a new one. */
export function creatorNamed(service: Service, name: string): Creator {
  const { creators } = service.saved
  const known = creators.find((creator) => creator.name.toLowerCase() === name.toLowerCase())
  if (known) return known
  if (creators.length >= MOST_CREATORS)
    throw new Refusal(409, 'This control center is full. Sign in with a name that it knows.')
  const creator = newCreator(name)
  creators.push(creator)
  service.keep()
  return creator
}

/** A computer that asks, and the creator whom its key names. */
export interface Caller {
  device: Device
  creator: Creator
  feeds: Feeds
}

/** The calls that need no device key. */
export const OPEN_PATHS = [
  '/api/bridge/pair',
  '/api/desktop-auth/start',
  '/api/desktop-auth/status',
  'GET /api/desktop/latest',
  'GET /api/desktop/tiktok-reviewed-bundles',
] as const
export type OpenPath = (typeof OPEN_PATHS)[number]

type Answered<Path extends ServicePath> = ServiceAnswer<Path> | Promise<ServiceAnswer<Path>>

/** The part of the contract that one area answers. */
export type Answers<Path extends ServicePath> = {
  [P in Path]: P extends OpenPath
    ? (asked: UnknownRecord) => Answered<P>
    : (asked: UnknownRecord, caller: Caller) => Answered<P>
}

export const newSecret = (): string => randomBytes(32).toString('base64url')
export const hashOf = (secret: string): string => createHash('sha256').update(secret).digest('hex')
