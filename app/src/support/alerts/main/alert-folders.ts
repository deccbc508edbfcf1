import { join } from 'node:path'
import { creatorFileName } from '../../../base/core/main/index.ts'

/** Where one creator's alerts lie. The media have a folder to themselves, and nothing outside it is ever served. */
export interface AlertFolders {
  readonly config: string
  readonly assets: string
  readonly seenFollows: string
  readonly seenOrders: string
  readonly mute: string
}

export function alertFolders(userData: string, creatorId: string): AlertFolders {
  const folder = join(userData, 'alert-profiles', creatorFileName(creatorId))
  return {
    config: join(folder, 'alerts.json'),
    assets: join(folder, 'assets'),
    seenFollows: join(folder, 'seen-follows.json'),
    seenOrders: join(folder, 'seen-orders.json'),
    mute: join(folder, 'mute.json'),
  }
}
