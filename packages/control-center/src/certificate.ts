/*
 * Provides the self-signed certificate under which the service is reached as localhost or
 * 127.0.0.1. `certificateIn` reads the saved pair or has a new one made, and derives the key hash
 * from whichever it got. A new certificate is built from nested DER values, innermost first, then
 * signed and wrapped as PEM.
 */
import { createHash, generateKeyPairSync, randomBytes, sign, X509Certificate } from 'node:crypto'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

const YEARS = 10

interface Certificate {
  /** Where `cert.pem` lies, for programs that are told to trust it by path. */
  file: string
  certificatePem: string
  keyPem: string
  /** Base64 SHA-256 of the public key, as Chromium's `--ignore-certificate-errors-spki-list` takes it. */
  spki: string
}

/** The certificate of the data folder; it is made on the first start and kept from then on. */
export async function certificateIn(folder: string): Promise<Certificate> {
  const file = join(folder, 'cert.pem')
  const keyFile = join(folder, 'key.pem')
  // Certificate and key only work as a pair, so if either can't be read, both are made anew.
  const kept = await Promise.all([readFile(file, 'utf8'), readFile(keyFile, 'utf8')]).catch(() => undefined)
  const [certificatePem, keyPem] = kept ?? makeCertificate()
  // This parses the certificate before anything is written; a saved one that can't be parsed
  // throws here and is not replaced.
  const spki = publicKeyHash(certificatePem)
  if (!kept) {
    await mkdir(folder, { recursive: true })
    // The key goes first: if a first start breaks off before the certificate is written, the next
    // finds no complete pair and starts over.
    await writeFile(keyFile, keyPem, { mode: 0o600 })
    await writeFile(file, certificatePem)
  }
  // Written on every start, so that it matches the certificate in use even if the file was lost.
  await writeFile(join(folder, 'cert.spki'), spki)
  return { file, certificatePem, keyPem, spki }
}

function publicKeyHash(certificatePem: string): string {
  const key = new X509Certificate(certificatePem).publicKey.export({ type: 'spki', format: 'der' })
  return createHash('sha256').update(key).digest('base64')
}

// Node.js makes keys and reads certificates but writes none, so the few fields of one are put together here.

function der(tag: number, ...parts: Uint8Array[]): Buffer {
  const content = Buffer.concat(parts)
  const size = content.length
  // DER gives sizes below 128 in one byte; longer ones are led by a byte that counts the size
  // bytes. 200 becomes 81 c8 and 300 becomes 82 01 2c. Two size bytes reach 65,535.
  const length = size < 0x80 ? [size] : size < 0x100 ? [0x81, size] : [0x82, size >> 8, size & 0xff]
  return Buffer.concat([Buffer.from([tag, ...length]), content])
}

const sequence = (...parts: Uint8Array[]) => der(0x30, ...parts)
const identifier = (hex: string) => der(0x06, Buffer.from(hex, 'hex'))
const octets = (content: Uint8Array) => der(0x04, content)
/**
 * The leading zero says that no bits of the last byte are unused.
 */
const bits = (content: Uint8Array) => der(0x03, Buffer.from([0]), content)
const name = (text: string) => sequence(der(0x31, sequence(identifier('550403'), der(0x0c, Buffer.from(text)))))
/**
 * A UTCTime has a two-digit year and no fraction: 2031-03-04T05:06:07.089Z becomes 310304050607Z.
 */
const time = (date: Date) =>
  der(
    0x17,
    Buffer.from(
      date
        .toISOString()
        .slice(2)
        .replace(/[-:T]|\.\d+/g, ''),
    ),
  )

const ECDSA_WITH_SHA256 = sequence(identifier('2a8648ce3d040302'))
const SUBJECT_ALTERNATIVE_NAMES = '551d11'
const EXTENDED_KEY_USAGE = '551d25'
const SERVER_AUTHENTICATION = '2b06010505070301'

function makeCertificate(): [certificate: string, key: string] {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' })
  // Starting a day back keeps the certificate valid for a clock that runs somewhat behind.
  const from = new Date(Date.now() - 86_400_000)
  const until = new Date(from)
  until.setUTCFullYear(until.getUTCFullYear() + YEARS)
  const serial = randomBytes(16)
  // A certificate's number is positive and has no leading zero byte.
  serial[0] = (serial[0]! & 0x3f) | 0x40
  // Used as issuer and as subject, since the certificate vouches for itself.
  const issuer = name('QIV control center for this computer')
  const names = sequence(der(0x82, Buffer.from('localhost')), der(0x87, Buffer.from([127, 0, 0, 1])))
  const content = sequence(
    der(0xa0, der(0x02, Buffer.from([2]))),
    der(0x02, serial),
    ECDSA_WITH_SHA256,
    issuer,
    sequence(time(from), time(until)),
    issuer,
    publicKey.export({ type: 'spki', format: 'der' }),
    der(
      0xa3,
      sequence(
        sequence(identifier(SUBJECT_ALTERNATIVE_NAMES), octets(names)),
        sequence(identifier(EXTENDED_KEY_USAGE), octets(sequence(identifier(SERVER_AUTHENTICATION)))),
      ),
    ),
  )
  // The signature covers the exact bytes of `content`, so these must be embedded unchanged, and
  // the algorithm named here must equal the one inside.
  const certificate = sequence(content, ECDSA_WITH_SHA256, bits(sign('sha256', content, privateKey)))
  const lines = certificate
    .toString('base64')
    .match(/.{1,64}/g)!
    .join('\n')
  return [
    `-----BEGIN CERTIFICATE-----\n${lines}\n-----END CERTIFICATE-----\n`,
    privateKey.export({ type: 'pkcs8', format: 'pem' }) as string,
  ]
}
