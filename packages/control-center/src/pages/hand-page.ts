import type { Creator } from '../creator.ts'
import type { Reply } from '../reply.ts'
import { pageOf } from './layout.ts'
import { html } from './markup.ts'

export function handPage(_creators: readonly Creator[]): Reply {
  return pageOf({ title: 'Play the audience', script: 'hand', content: html`<h1>Play the audience</h1>` })
}
