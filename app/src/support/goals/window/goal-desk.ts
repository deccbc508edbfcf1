import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { CreatorDesk, type StatusLine } from '../../../base/page-tools/window/index.ts'

/** Goals as the window knows them, and the one road on which they are changed. */
export class GoalDesk<Status extends { creatorId: string }, Control> extends CreatorDesk<Status, Control> {
  /** Nothing until they have loaded for the creator in force. */
  get status(): Status | undefined {
    return this.state
  }

  override take(status: Status): void {
    if (status.creatorId === this.creator) super.take(status)
  }

  /** Changes them for a button: the line says how it went. Answers whether it was done. */
  async press(control: Control, line: StatusLine, words: string, notDone: string): Promise<boolean> {
    const { creator } = this
    line.say('')
    try {
      await this.change(control)
      line.say(words, 'good')
      return true
    } catch (error) {
      if (creator === this.creator) line.say(friendlyBridgeError(error, notDone), 'bad')
      return false
    }
  }
}
