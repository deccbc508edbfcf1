import type { SafeStorage } from 'electron'

/** Secrets as base64 texts that only this user on this computer can read. */
export interface ProtectedStorage {
  available(): boolean
  protect(secret: string): string
  /** The secret, or an empty text when it can't be read (another user, another computer, damaged). */
  reveal(protectedText: string): string
}

const secureStorageUnavailable = 'Secure credential storage is unavailable on this computer.'

export function protectedStorage(safeStorage: SafeStorage): ProtectedStorage {
  const available = () => safeStorage.isEncryptionAvailable()
  return {
    available,
    protect(secret) {
      if (!available()) throw new Error(secureStorageUnavailable)
      return safeStorage.encryptString(secret).toString('base64')
    },
    reveal(protectedText) {
      if (!protectedText || !available()) return ''
      try {
        return safeStorage.decryptString(Buffer.from(protectedText, 'base64'))
      } catch {
        return ''
      }
    },
  }
}
