/*
 * Turns a finished sponsor report into one HTML page, as a string with its styles inside. Figures,
 * parts and table cells come ready worded from the report words, and here they are only escaped
 * and set into markup. Nothing is counted anew except the number of streams.
 */
import { type SponsorReport, type SponsorReportStream, sponsorReportPeriods } from './sponsor-report.ts'
import { reportFigures, reportParts, reportRange, streamCells, streamHeads } from './sponsor-report-words.ts'

const marks: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }
/**
 * Each mark is replaced in a single pass, so the ampersand of a new entity isn't escaped again:
 * "<b>" becomes "&lt;b&gt;". Null and undefined become empty text. Names, titles and rewards are
 * free text and have to go through here before they reach the page.
 */
const safe = (value: unknown) => String(value ?? '').replace(/[&<>"']/g, (mark) => marks[mark]!)

const style = `
body { max-width: 900px; margin: 32px auto; padding: 0 32px; color: #1c2030; font: 14px/1.5 system-ui, sans-serif; }
h1 { margin: 0; font-size: 24px; } h2 { margin: 28px 0 8px; font-size: 16px; } .muted { color: #5a6278; }
.tiles { display: grid; grid-template-columns: repeat(4, 1fr); gap: 12px; margin-top: 20px; }
.tiles div { padding: 14px; border: 1px solid #d5d9e4; border-radius: 8px; } .tiles b { display: block; font-size: 22px; }
table { width: 100%; border-collapse: collapse; } th, td { padding: 8px 8px 8px 0; border-bottom: 1px solid #e3e6ee; text-align: left; }
td { overflow-wrap: anywhere; } tr { break-inside: avoid; } .note { margin-top: 28px; padding: 12px; border-radius: 8px; background: #f3f4f9; }
@media print { body { margin: 0; padding: 12mm; } }`

function table(streams: readonly SponsorReportStream[]): string {
  if (streams.length === 0) return '<p>No streams counted in this period.</p>'
  // Head and body rows share this, so both have their cells escaped.
  const row = (tag: string, cells: readonly string[]) =>
    `<tr>${cells.map((cell) => `<${tag}>${safe(cell)}</${tag}>`).join('')}</tr>`
  const rows = streams.map((stream) => row('td', streamCells(stream))).join('')
  return `<table><thead>${row('th', streamHeads)}</thead><tbody>${rows}</tbody></table>`
}

/** The report as one page that can be sent, printed or kept: it needs nothing else. */
export function sponsorReportDocument(report: SponsorReport, creatorName = ''): string {
  const { name, period, streams } = report
  // Captions and part headings go into the page unescaped, as they are fixed words. One that
  // carried a creator's text would need escaping first.
  const figures = [...reportFigures(report), [String(streams.length), 'streams']]
  const label = sponsorReportPeriods.find(({ value }) => value === period)?.label ?? 'Report'
  return `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>${safe(name)} sponsor report</title><style>${style}</style></head><body>
<h1>${safe(name)} · sponsor report</h1>
<p class="muted">${safe([label, reportRange(report), creatorName].filter(Boolean).join(' · '))}</p>
<div class="tiles">${figures.map(([figure, caption]) => `<div><b>${safe(figure)}</b>${caption}</div>`).join('')}</div>
${reportParts(report)
  .map(([heading, words]) => `<h2>${heading}</h2><p>${safe(words)}</p>`)
  .join('\n')}
<h2>Streams it ran on</h2>${table(streams)}
<p class="note">Time on screen and times shown are counted from the creator’s Foreground &amp; Sponsors source while live. Chat uses come from connected chats. Sales and clicks on the sponsor’s site are not visible to QIV Tavrin and are not included.</p>
</body></html>
`
}
