/** The features that answer commands in chat, and what the creator calls them. */
const owners = {
  'shared poll': 'your polls',
  'game queue': 'your game queue',
  'viewer crowd': 'your Viewer Tavrins',
  sponsors: 'one of your sponsors',
  charity: 'your charity campaign',
} as const

export type CommandOwner = keyof typeof owners

/**
 * Who answers which word in chat. The words are the creator's own and may change at any time, so each feature is asked
 * for those that it answers now. When two want the same word, the earlier one in `owners` has it.
 */
export class ChatCommands {
  readonly #words = new Map<CommandOwner, () => readonly string[]>()

  /** `words`: with their sign, such as "!join"; none while the feature answers nobody. */
  provide(owner: CommandOwner, words: () => readonly string[]): void {
    this.#words.set(owner, words)
  }

  /** Whose command a line of chat begins with. Only that feature may answer it. */
  ownerOf(line: string): CommandOwner | undefined {
    const [word = ''] = line.trim().toLowerCase().split(/\s/, 1)
    return (Object.keys(owners) as CommandOwner[]).find((owner) => this.#has(owner, word))
  }

  /** Throws a sentence for the creator when another feature answers one of these words. */
  requireFree(asking: CommandOwner | 'giveaways', words: readonly string[]): void {
    for (const [owner, name] of Object.entries(owners) as [CommandOwner, string][]) {
      const taken = owner === asking ? undefined : words.find((word) => this.#has(owner, word.toLowerCase()))
      if (taken) throw new Error(`${taken} already belongs to ${name}. Choose another command.`)
    }
  }

  #has(owner: CommandOwner, word: string): boolean {
    const words = this.#words.get(owner)?.() ?? []
    return word !== '' && words.some((known) => known.toLowerCase() === word)
  }
}
