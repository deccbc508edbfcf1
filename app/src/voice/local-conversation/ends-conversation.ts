const endings = /^(?:hey\s+\w+[,\s]+)?(?:enough|stop listening|end conversation|that['’]?s enough|goodbye)[.!\s]*$/i

/** Whether the creator wants to be left alone. */
export function endsConversation(sentence: string): boolean {
  return endings.test(sentence.trim())
}
