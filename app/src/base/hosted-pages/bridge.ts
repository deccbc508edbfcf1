import { push } from '../core/bridge-table.ts'
import type { HostedPageAction } from './hosted-navigation.ts'

export const hostedPagesBridge = {
  /** A link of the hosted pages asked for something that the window does in place of loading a page. */
  onHostedPageAction: push<HostedPageAction>('hosted-pages:action'),
}
