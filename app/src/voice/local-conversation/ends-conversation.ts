const endings = /^(?:hey\s+\w+[,\s]+)?(?:(stop listening|end conversation)|enough|that['’]?s enough|goodbye)[.!\s]*$/i

/**
 * Whether the creator wants to be left alone. Without the assistant's name only what nobody says to viewers counts:
 * goodbyes are for them.
 */
export function endsConversation(sentence: string, toAssistant = true): boolean {
  const [ending, unmistakable] = endings.exec(sentence.trim()) ?? []
  return toAssistant ? ending !== undefined : unmistakable !== undefined
}
