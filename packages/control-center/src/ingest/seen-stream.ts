/** What one output's stream is like, as it arrives. */
export interface ArrivedStreamState {
  key: string
  state: 'never' | 'live' | 'broken' | 'ended'
  width: number
  height: number
  picturesPerSecond: number
  kbps: number
  lostPictures: number
  /** How often its connection broke and was made again. */
  returns: number
}

/** One picture of a stream, and how loud its last second was. */
export interface StreamLook {
  /** As an address that a page can show. */
  picture: string
  /** Of the loudest moment, in decibels below the loudest that there can be. */
  decibels: number | null
}

export interface SeenStream extends ArrivedStreamState {
  look?: StreamLook
}
