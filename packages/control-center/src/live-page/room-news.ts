/** A row of the creator's LIVE page on TikTok. A gift's row changes while its streak goes on. */
export interface RoomRow {
  id: string
  kind: 'chat' | 'arrival' | 'gift' | 'subscription' | 'follow'
  name: string
  handle: string
  userId: string
  text: string
  at: number
  gift?: { id: string; name: string; coins: number; quantity: number; streak: string; finished: boolean }
}

export interface RoomFigures {
  views: number
  likes: number
  gifts: number
  coins: number
  durationSeconds: number
}

/** How the page misbehaves, as a real one does. */
export interface RoomMood {
  /** The list of chat is gone while the LIVE goes on. */
  hideChat: boolean
  /** The count of viewers stands still. */
  stuckCount: boolean
}

/** What the open page asks for: everything that changed after a number. */
export interface RoomNews {
  /** Rises with everything that changes. */
  version: number
  roomId: string
  live: boolean
  signedIn: boolean
  viewers: number
  mood: RoomMood
  rows: RoomRow[]
  ended?: RoomFigures
  /** The page is to reload when this differs from what it was opened with. */
  edition: number
}
