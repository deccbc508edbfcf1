import { enableCompileCache } from 'node:module'

// The real shell is a program, with nothing to compile. This one keeps what was compiled for its first start.
enableCompileCache()
await import('./run-app.ts')
