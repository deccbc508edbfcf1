import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import * as electron from 'electron'
import { createCore, resolveTavrinLaunchProfile } from './core/main/index.ts'

const { app } = electron
const profile = resolveTavrinLaunchProfile(app.getPath('appData'), app.isPackaged, process.argv)
const core = createCore({
  desktop: electron,
  profile,
  apiBase: process.env.QIV_API_BASE ?? '',
  appFolder: dirname(fileURLToPath(import.meta.url)),
  reopenWindow() {},
})
void core
