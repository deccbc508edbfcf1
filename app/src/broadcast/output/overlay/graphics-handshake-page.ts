/*
 * Installs the handshake for the run that its script element names.
 */
import { HANDSHAKE_RUN } from '../graphics-messages.ts'
import { installGraphicsHandshake } from './graphics-handshake.ts'

installGraphicsHandshake(document.currentScript?.getAttribute(HANDSHAKE_RUN) ?? '')
