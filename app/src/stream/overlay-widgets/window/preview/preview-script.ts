/**
 * The one inline script that the main window's content policy lets run. The build writes its hash into the policy, so it
 * must be the same for every preview: what differs stands in the document.
 */
export function inlinePreviewScript(bundle: string): string {
  return `${bundle.replaceAll('</', '<\\/')}
hosted.installPreviewStage(JSON.parse(document.getElementById('stage').dataset.options))`
}
