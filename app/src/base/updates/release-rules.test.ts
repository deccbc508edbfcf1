/*
 * Checks the version rules, the comparison of installers and the return to a stable release
 * against literal values. One well-formed artifact for 0.24.0 is the shared starting point: the
 * tests spread it and replace a field, so a wrong answer points to that field. Its address is
 * built from the same origin that is passed to the checks, and the two have to change together.
 */
import { expect, test } from 'vitest'
import { installedReleaseChannel, latestStableVersion } from './release-identity.ts'
import { stableRollbackTarget } from './stable-rollback.ts'
import { sameUpdateArtifact, trustedUpdateArtifact, type UpdateArtifact } from './staged-update.ts'

const origin = 'https://control.test'
const artifact: UpdateArtifact = {
  version: '0.24.0',
  downloadUrl: `${origin}/downloads/QIV-Tavrin-Setup-0.24.0.exe`,
  sha256: 'a'.repeat(64),
  size: 200_000_000,
}

// Parts are compared as numbers: 0.10.3 comes after 0.9.224 because 10 > 9, although a comparison
// of text would say the opposite.
test.each([
  ['0.9.224', '0.9.224', 'stable'],
  ['0.10.3', '0.9.224', 'beta'],
  ['0.10.3', '0.11.0', 'stable'],
  ['', '0.10.3', 'beta'],
])('version "%s" is, beside the stable %s, %s', (installed, stable, channel) => {
  expect(installedReleaseChannel(installed, stable)).toBe(channel)
})

test('a promotion is never taken back', () => {
  expect(latestStableVersion('0.9.224', '0.10.3')).toBe('0.10.3')
  // None of these is newer than 0.10.3. The suffix in "0.10.3-beta.1" fails the anchored pattern,
  // so it counts as no version at all, while 0.10.2 loses at its third number.
  for (const candidate of [undefined, null, '', 'broken', '0.10.3-beta.1', '0.9.224', '0.10.2']) {
    expect(latestStableVersion('0.10.3', candidate)).toBe('0.10.3')
  }
})

test('trusts the service’s own installer, and nothing that only looks like it', () => {
  // The path after the origin makes no difference, since the installer path starts with a slash
  // and replaces it.
  expect(trustedUpdateArtifact(artifact, `${origin}/api`)).toBe(true)
  const { downloadUrl } = artifact
  // 0.24.1 is a well-formed version, but the expected address is built from it and no longer
  // matches the download. A size of 2 ** 32 is above the limit of 1024 ** 3.
  const others: Partial<Record<keyof UpdateArtifact, unknown>>[] = [
    { version: '../../evil' },
    { version: '0.24.1' },
    { sha256: 'no' },
    { sha256: `${artifact.sha256}0` },
    { size: 0 },
    { size: 2 ** 32 },
    { size: '200000000' },
    { downloadUrl: downloadUrl.replace('control', 'other') },
    { downloadUrl: downloadUrl.replace('https', 'http') },
    { downloadUrl: downloadUrl.replace('//', '//ada:secret@') },
    { downloadUrl: `${downloadUrl}?redirect=evil` },
    { downloadUrl: `${downloadUrl}#evil` },
  ]
  // Collecting the accepted variants lets a failure show which ones slipped through.
  const trusted = others.filter((other) => trustedUpdateArtifact({ ...artifact, ...other } as UpdateArtifact, origin))
  expect(trusted).toEqual([])
})

test('an artifact is the same whatever the case of its digest', () => {
  expect(sameUpdateArtifact(artifact, { ...artifact, sha256: 'A'.repeat(64) })).toBe(true)
  expect(sameUpdateArtifact(artifact, { ...artifact, sha256: 'b'.repeat(64) })).toBe(false)
})

test.each<[object, string, string]>([
  [{}, '0.25.0', ''],
  [{}, '0.24.0', 'already running'],
  [{ channel: 'beta' }, '0.25.0', 'valid stable release'],
  [{ artifacts: {} }, '0.25.0', 'cannot be verified'],
  [{ artifacts: { win32: { ...artifact, downloadUrl: 'https://evil.test/a.exe' } } }, '0.25.0', 'not trusted'],
])('returning to %j from %s: "%s"', (said, current, refusal) => {
  // The spread is shallow and comes last, so a case with artifacts replaces the whole object,
  // win32 included.
  const metadata = { version: '0.24.0', channel: 'stable', artifacts: { win32: artifact }, ...said }
  // Wrapped in a function because toThrow has to make the call itself; it then looks for the
  // refusal anywhere in the message.
  const target = () => stableRollbackTarget(metadata, current, origin)
  if (refusal) expect(target).toThrow(refusal)
  else expect(target()).toMatchObject({ version: '0.24.0', size: artifact.size, availableOnThisPlatform: true })
})
