import { expect, test } from 'vitest'
import { mainWindowNavigation } from './main-window-navigation.ts'

const page = 'file:///opt/tavrin/app/index.html'

test.each([
  [page, 'allow', 'allow'],
  [`${page}?overlayOrigin=x#live`, 'allow', 'allow'],
  ['https://orvale.example/tavrin', 'external', 'block'],
  ['https://control.example/dashboard/creators', 'external', 'block'],
  ['file:///home/creator/Downloads/index.html', 'block', 'block'],
  ['file:///opt/tavrin/app/other.html', 'block', 'block'],
  ['file:///opt/tavrin/app/INDEX.html', 'block', 'block'],
  ['file://share/opt/tavrin/app/index.html', 'block', 'block'],
  ['http://127.0.0.1:17841/overlay', 'block', 'block'],
  ['http://orvale.example/', 'block', 'block'],
  ['https://name:secret@orvale.example/', 'block', 'block'],
  ['data:text/html,<script>alert(1)</script>', 'block', 'block'],
  ['javascript:alert(1)', 'block', 'block'],
  ['ms-settings:privacy', 'block', 'block'],
  ['about:blank', 'block', 'block'],
  ['not a url', 'block', 'block'],
] as const)('%s: %s as a link, %s as a redirect', (address, link, redirect) => {
  expect(mainWindowNavigation(address, page)).toBe(link)
  expect(mainWindowNavigation(address, page, 'redirect')).toBe(redirect)
})
