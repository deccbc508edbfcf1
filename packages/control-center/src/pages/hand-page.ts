import type { Reply } from '../reply.ts'
import type { Service } from '../service.ts'
import { pageOf } from './layout.ts'
import { html } from './markup.ts'

export function handPage(_service: Service): Reply {
  return pageOf({ title: 'Play the audience', script: 'hand', content: html`<h1>Play the audience</h1>` })
}
