import { APP_SCHEME } from '../../core/external-links.ts'
import type { OverlayAnswer } from '../../core/main/index.ts'
import { PAGE_DATA_ID, PAGE_FILES } from '../page-data.ts'

/**
 * What a served page may load. Scripts only come from files of ours, so nothing that a viewer typed can become one.
 * Profile, gift and emote pictures lie on the platforms' own servers. Only our own pages and the main window, which is a
 * file in development, may show a page in a frame.
 */
const CONTENT_POLICY = [
  "default-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob: https:",
  "media-src 'self' data: blob: https:",
  "font-src 'self'",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  `frame-ancestors 'self' file: ${APP_SCHEME}:`,
].join('; ')

/** For the answers that are documents. */
const pageHeaders: Readonly<Record<string, string>> = {
  'cache-control': 'no-store',
  'content-security-policy': CONTENT_POLICY,
  'referrer-policy': 'no-referrer',
}

export interface OverlayPage {
  title: string
  /** The name of the built page script, such as "alerts-page". Its style sheet comes with it. */
  script: string
  /** What the script reads with `readPageData`. */
  data: unknown
  /** Style rules that depend on the page's data. */
  styles?: string
}

/** The document of a browser source. A contrast theme of the creator's system is for them, and not for their viewers. */
export function overlayPage({ title, script, data, styles = '' }: OverlayPage): OverlayAnswer {
  return {
    type: 'text/html; charset=utf-8',
    headers: { ...pageHeaders },
    body: `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<title>${asText(title)}</title>
<style>html, body { margin: 0; height: 100%; overflow: hidden; background: transparent; forced-color-adjust: none }
${styles.replaceAll('</', '<\\/')}</style>
<link rel="stylesheet" href="${PAGE_FILES}${script}.css">
</head>
<body>
<script type="application/json" id="${PAGE_DATA_ID}">${asData(data)}</script>
<script src="${PAGE_FILES}${script}.js"></script>
</body>
</html>
`,
  }
}

function asText(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;')
}

/** JSON in which nothing can end the element that it stands in. */
function asData(data: unknown): string {
  return JSON.stringify(data ?? null).replaceAll('<', '\\u003c')
}
