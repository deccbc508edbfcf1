/** The features that answer commands in chat, and what the creator calls them. */
const owners = {
  'shared poll': 'your polls',
  'game queue': 'your game queue',
  'viewer crowd': 'your Viewer Tavrins',
  sponsors: 'one of your sponsors',
  charity: 'your charity campaign',
} as const

export type CommandOwner = keyof typeof owners

/** The service answers these by itself, with what the creator wrote there. */
const alwaysTaken: Partial<Record<CommandOwner, string>> = { sponsors: '!sponsors', charity: '!charity' }

/** A line as commands are read in it: in small letters, and the wide ones of Japanese keyboards as ordinary ones. */
export const commandLine = (line: string) => line.normalize('NFKC').trim().toLowerCase()

/** The word by which a line or a keyword is known as a command. */
export const commandWord = (line: string) => commandLine(line).split(/\s/, 1)[0]!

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
    const word = commandWord(line)
    return (Object.keys(owners) as CommandOwner[]).find((owner) => this.#has(owner, word))
  }

  /** Throws a sentence for the creator when another feature answers what begins with one of these words. */
  requireFree(asking: CommandOwner | 'giveaways', words: readonly string[]): void {
    for (const [owner, name] of Object.entries(owners) as [CommandOwner, string][]) {
      const taken = owner === asking ? undefined : words.find((word) => this.#has(owner, commandWord(word)))
      if (taken) throw new Error(`${taken} already belongs to ${name}. Choose another command.`)
    }
  }

  #has(owner: CommandOwner, word: string): boolean {
    const words = this.#words.get(owner)?.() ?? []
    return word !== '' && [alwaysTaken[owner], ...words].some((known) => known?.toLowerCase() === word)
  }
}
