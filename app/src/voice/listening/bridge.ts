import { request } from '../../base/core/bridge-table.ts'

export const listeningBridge = {
  /**
   * Opens the microphone for one turn and answers what was said. `conversational`: it waits longer for the end of a
   * sentence, and refuses what it isn't sure of.
   */
  listenSystem: request<[conversational?: boolean], string>('tavrin:listen'),
  stopListening: request<[], void>('tavrin:stop-listening'),
}
