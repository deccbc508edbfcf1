import { expect, test } from 'vitest'
import { allowedControlUrl } from './control-urls.ts'

test.each([
  ['https://control.example/dashboard/creators', true],
  ['https://discord.com/oauth2/authorize', true],
  ['https://www.discord.com/oauth2/authorize', true],
  ['https://id.twitch.tv/oauth2/authorize', true],
  ['https://kick.com/', true],
  ['https://ID.KICK.com/oauth/authorize', true],
  ['https://accounts.google.com/o/oauth2/v2/auth', true],
  ['https://www.tiktok.com/v2/auth/authorize', true],
  ['http://control.example/dashboard/creators', false],
  ['http://id.twitch.tv/oauth2/authorize', false],
  ['https://www.control.example/', false],
  ['https://www.id.twitch.tv/', false],
  ['https://mail.accounts.google.com/', false],
  ['https://evil-kick.com/', false],
  ['https://kick.com.attacker.example/', false],
  ['https://attacker.example/', false],
  ['file:///etc/passwd', false],
  ['javascript:alert(1)', false],
  ['', false],
])('%s: %s', (address, allowed) => {
  expect(allowedControlUrl(address, 'https://control.example')).toBe(allowed)
})
