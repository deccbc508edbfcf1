/*
 * Covers the way from a project to its page addresses and back. projectBrowserSlugs hands out the
 * names, projectBrowserRedirect turns a name into the address with the id, and
 * overlayProjectOutputs builds the addresses to add.
 */
import { expect, test } from 'vitest'
import { overlayProjectOutputs } from '../overlay-widgets/project-outputs.ts'
import { projectBrowserRedirect, projectBrowserSlugs } from './project-links.ts'

test('every project has a readable name of its own, which hides no other address', () => {
  // Ids are reserved first, so custom-4 can't have "custom-1"; its name gives "live", which is
  // taken, hence "live-2". A star leaves no letter and falls back to "layout".
  const projects = [
    { id: 'live', name: 'My Live', browserSlug: 'other' },
    { id: 'custom-1', name: 'Café Été' },
    { id: 'custom-2', name: 'Second', browserSlug: 'face-cam' },
    { id: 'custom-3', name: 'Third', browserSlug: 'face-cam' },
    { id: 'custom-4', name: 'Live!', browserSlug: 'custom-1' },
    { id: 'custom-5', name: '★' },
    { id: 'custom-6', name: '☆' },
    { id: 'custom-7', name: 'a'.repeat(80) },
    { id: 'custom-8', name: 'Eighth', browserSlug: 'Upper-Case' },
  ]
  const slugs = ['live', 'cafe-ete', 'face-cam', 'third', 'live-2', 'layout', 'layout-2', 'a'.repeat(54), 'eighth']
  // Sorted, because slugs that are accepted as stored enter the map before those made from names.
  expect([...projectBrowserSlugs(projects).values()].sort()).toEqual(slugs.sort())
  expect(projectBrowserSlugs(projects).get('custom-4')).toBe('live-2')
})

// The kind matches in any case and is lowered, but a readable name must match exactly. A project's
// own id gives undefined, or the page would redirect to itself.
test.each([
  ['/browser/foreground/face-cam?format=portrait', '/browser/foreground/custom%221?format=portrait'],
  ['/browser/credits/face-cam', '/browser/credits/custom%221'],
  ['/browser/Foreground/face-cam', '/browser/foreground/custom%221'],
  ['/browser/foreground/FACE-CAM', undefined],
  ['/browser/foreground/live', undefined],
  ['/browser/foreground/face-cam/more', undefined],
  ['/browser/other/face-cam', undefined],
])('%s leads to %s', (address, target) => {
  const projects = [
    { id: 'live', name: 'Live' },
    { id: 'custom"1', name: 'Show', browserSlug: 'face-cam' },
  ]
  expect(projectBrowserRedirect(new URL(address, 'http://127.0.0.1'), projects)).toBe(target)
})

test('a project has three pages to add, each with a name for its source', () => {
  const outputs = overlayProjectOutputs('http://127.0.0.1:1/page?token=x', 'face-cam', 'Face Cam', 'portrait')
  expect(outputs.map(({ url, sourceName }) => [url, sourceName])).toEqual([
    ['http://127.0.0.1:1/browser/background/face-cam?format=portrait', 'Face Cam · Portrait · Background'],
    ['http://127.0.0.1:1/browser/foreground/face-cam?format=portrait', 'Face Cam · Portrait · Foreground & Sponsors'],
    [
      'http://127.0.0.1:1/browser/alerts-giveaways/face-cam?format=portrait',
      'Face Cam · Portrait · Alerts & Giveaways',
    ],
  ])
  const drop = new URL(outputs[0]!.dropAddress).searchParams
  // Comparing all parameters also shows that the token of the page address is not passed on.
  expect(Object.fromEntries(drop)).toEqual({
    format: 'portrait',
    'layer-name': 'Face Cam · Portrait · Background',
    'layer-width': '1080',
    'layer-height': '1920',
  })
})
