/** The exact forms of a creator's own chat or channel page. Whatever differs by one character is never opened. */
const forms: Readonly<Record<string, RegExp>> = {
  twitch: /^https:\/\/www\.twitch\.tv\/popout\/[a-z0-9_]{1,25}\/chat\?popout=$/,
  kick: /^https:\/\/kick\.com\/[a-z0-9_-]{1,100}$/,
  youtube: /^https:\/\/www\.youtube\.com\/channel\/UC[A-Za-z0-9_-]{22}\/live$/,
}

export function validatedOriginalChatUrl(platform: string, address: unknown): string | undefined {
  if (typeof address !== 'string' || !Object.hasOwn(forms, platform)) return undefined
  return forms[platform]!.test(address) ? address : undefined
}
