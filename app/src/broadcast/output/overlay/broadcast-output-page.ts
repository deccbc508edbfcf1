/*
 * Gives one new root element to a composer and puts that composer on the window.
 */
import './composed-output.css'
import { OUTPUT_ROOT } from '../graphics-messages.ts'
import { ComposedOutput } from './composed-output.ts'

const root = document.createElement('main')
root.id = OUTPUT_ROOT
document.body.append(root)
window.QIVBroadcastOutput = new ComposedOutput(root)
