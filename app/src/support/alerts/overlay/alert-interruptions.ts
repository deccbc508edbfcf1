/** Takes the card on screen away and answers how it begins again. */
type GiveWay = () => () => void

const players = new Set<GiveWay>()

/** Something else on the page needs the viewers' eyes: the alert on screen gives way, and begins again at the end. */
export function interruptAlert(): { end(): void } {
  const ends = [...players].map((giveWay) => giveWay())
  return {
    end() {
      for (const end of ends.splice(0)) end()
    },
  }
}

export function onAlertInterrupted(giveWay: GiveWay): { end(): void } {
  players.add(giveWay)
  return { end: () => void players.delete(giveWay) }
}
