import type { UnknownRecord } from './contract.ts'
import { Refusal } from './refusal.ts'

// Readers for the fields of a request. The service refuses what the contract rules out instead of repairing it, so
// that a fault of the client is seen; the field's name travels in `code`, never in the sentence.

function refuse(
  field: string,
  sentence = 'This request could not be understood. Update QIV Tavrin, then try again.',
): never {
  throw new Refusal(400, sentence, { code: `invalid_${field}` })
}

export function askedText(asked: UnknownRecord, field: string, most: number, sentence?: string): string {
  const value = asked[field]
  return typeof value === 'string' && value.length <= most ? value : refuse(field, sentence)
}

export function askedWords(asked: UnknownRecord, field: string, most: number, sentence?: string): string {
  return askedText(asked, field, most, sentence).trim() || refuse(field, sentence)
}

export function askedFlag(asked: UnknownRecord, field: string): boolean {
  const value = asked[field]
  return typeof value === 'boolean' ? value : refuse(field)
}

export function askedWhole(
  asked: UnknownRecord,
  field: string,
  least: number,
  most: number,
  sentence?: string,
): number {
  const value = asked[field]
  return Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most
    ? (value as number)
    : refuse(field, sentence)
}

export function askedChoice<const T>(asked: UnknownRecord, field: string, choices: readonly T[], sentence?: string): T {
  return choices.includes(asked[field] as T) ? (asked[field] as T) : refuse(field, sentence)
}
