/**
 * What is never spoken as a viewer's name, or within an announcement. These are words to keep off a stream: read them
 * only to change them.
 *
 * A false alarm silences an innocent viewer, so a word stands in the stricter list only when no common name, place or
 * pair of words holds it. Harshit and Ishita are people, "a bit cheaper" is harmless, and Mike Hunter is no prank. The
 * one word that "music until" holds is too strong to let through.
 */

/** Found anywhere, also across spaces. */
export const embeddedWords: readonly string[] = [
  'fuck',
  'asshole',
  'cunt',
  'cocksucker',
  'bullshit',
  'shithead',
  'dickhead',
  'jerkoff',
  'nigger',
  'nigga',
  'faggot',
  'towelhead',
  'pornhub',
  'pornstar',
  'blowjob',
  'handjob',
  'gangbang',
  'cumshot',
  'masturbat',
  'kill yourself',
]

/** Found only as words of their own. */
export const wholeWords: readonly string[] = [
  'anal',
  'bitch',
  'cock',
  'cum',
  'penis',
  'pussy',
  'shit',
  'slut',
  'whore',
  'rape',
  'chink',
  'gook',
  'paki',
  'spic',
  'retard',
  'fag',
  'tranny',
  'kys',
]

/** Names that only sound like names. Found anywhere, also across spaces. */
export const baitNames: readonly string[] = [
  'moelester',
  'hughjass',
  'hughjanus',
  'jackmehoff',
  'mikeoxlong',
  'jennatalia',
  'ben dover',
  'dixie normous',
  'phil mccracken',
  'mike litoris',
]

/** Places and people that hold a word of the stricter list. */
export const innocentWords: readonly string[] = ['scunthorpe', 'yoshitaka', 'yoshitomo']
