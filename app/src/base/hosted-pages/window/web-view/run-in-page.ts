import type { ControlWebview } from './web-view.ts'

/**
 * Runs one exported function of a script module inside the hosted page and answers what it answers. `script` is the
 * module imported as text (`import text from '../hosted/x.ts?script'`). The page is not ours: its answer is outside input.
 */
export async function runInPage(
  view: ControlWebview,
  script: string,
  name: string,
  ...input: unknown[]
): Promise<unknown> {
  const words = JSON.stringify(JSON.stringify(input))
  return view.executeJavaScript(`(() => {\n${script}\nreturn hosted.${name}(...JSON.parse(${words}))\n})()`)
}

/** For what only tidies the page: a page that isn't ready or is leaving gets it at its next load. */
export async function executeRemoteControlScript(
  view: ControlWebview,
  script: string,
  name: string,
  ...input: unknown[]
): Promise<void> {
  await runInPage(view, script, name, ...input).catch(() => {})
}
