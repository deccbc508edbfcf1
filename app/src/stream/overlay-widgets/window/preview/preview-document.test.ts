import { expect, test } from 'vitest'
import { canvasFormats } from '../../../overlay-projects/widget-placement.ts'
import { overlayPreviewDocument } from './preview-document.ts'

const ORIGIN = 'http://127.0.0.1:17841'

function addresses(...options: Parameters<typeof overlayPreviewDocument>): URL[] {
  const sources = overlayPreviewDocument(...options).matchAll(/<iframe[^>]* src="([^"]+)"/g)
  return [...sources].map(([, source = '']) => new URL(source.replaceAll('&amp;', '&')))
}

test.each(canvasFormats)('shows the three pages of a project in %s, none of them live', (format) => {
  const pages = addresses(ORIGIN, 'live', format)
  expect(pages.map(({ pathname }) => pathname)).toEqual([
    '/browser/background/live',
    '/browser/foreground/live',
    '/browser/alerts-giveaways/live',
  ])
  for (const { origin, searchParams } of pages)
    expect([origin, searchParams.get('format'), searchParams.get('preview')]).toEqual([ORIGIN, format, '1'])
})

test('real chat may show, real alerts never do', () => {
  const previews = addresses(ORIGIN, 'live', 'landscape', false).map(({ searchParams }) => searchParams.get('preview'))
  expect(previews).toEqual(['1', null, '1'])
})

test('a name can not become markup', () => {
  const id = '"><script>alert(1)</script>'
  expect(overlayPreviewDocument(ORIGIN, id, 'landscape')).not.toContain(id)
  expect(decodeURIComponent(addresses(ORIGIN, id, 'landscape')[0]!.pathname.split('/').at(-1)!)).toBe(id)
})

test.each(['https://example.com', 'file:///home/index.html', 'http://me:secret@localhost:17841'])(
  'shows nothing from %s',
  (origin) => expect(() => overlayPreviewDocument(origin, 'live', 'landscape')).toThrow('this computer'),
)
