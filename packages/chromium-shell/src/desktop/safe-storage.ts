/*
 * Seals strings with AES-256-GCM under one key file, which is created at the first need. Both
 * directions ask `key` for it on every call, and that throws when the environment switch says
 * `off`. What comes out is nonce, tag and ciphertext in one buffer, and opening it cuts at the
 * same places.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type Electron from 'electron'
import { paths } from '../paths.ts'

const ALGORITHM = 'aes-256-gcm'
const NONCE = 12
const TAG = 16

const UNAVAILABLE = 'Encryption is not available.'

/** The system's keyring is out of reach here, so the key lies in a file that only this user can read. */
function key(): Buffer {
  if (!safeStorage.isEncryptionAvailable()) throw new Error(UNAVAILABLE)
  const file = join(paths.get('userData'), 'safe-storage.key')
  try {
    return readFileSync(file)
  } catch (error) {
    // Only a missing file may lead to a new key, because a replaced key would leave earlier sealed
    // strings unreadable.
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
  }
  mkdirSync(dirname(file), { recursive: true })
  // Renaming puts the whole key in place at once, so nobody reads half of it.
  writeFileSync(`${file}.new`, randomBytes(32), { mode: 0o600 })
  renameSync(`${file}.new`, file)
  return readFileSync(file)
}

export const safeStorage = {
  isEncryptionAvailable(): boolean {
    return process.env.QIV_SHELL_SAFE_STORAGE !== 'off'
  },
  encryptString(text: string): Buffer {
    const nonce = randomBytes(NONCE)
    const cipher = createCipheriv(ALGORITHM, key(), nonce)
    const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), sealed])
  },
  decryptString(sealed: Buffer): string {
    const decipher = createDecipheriv(ALGORITHM, key(), sealed.subarray(0, NONCE))
    decipher.setAuthTag(sealed.subarray(NONCE, NONCE + TAG))
    return Buffer.concat([decipher.update(sealed.subarray(NONCE + TAG)), decipher.final()]).toString('utf8')
  },
} satisfies Partial<Electron.SafeStorage>
