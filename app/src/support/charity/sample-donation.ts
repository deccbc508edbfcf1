/** A donation that nobody made, as the creator's private samples show it. */
export const sampleDonation = {
  eventType: 'donation',
  senderName: 'Sample supporter',
  title: 'Sample supporter donated $25.00',
} as const

/** What a sample says in the artwork of a donation's clip. */
export function sampleThanks(hospital = ''): string {
  return hospital ? `Supporting ${hospital}` : 'Thank you for helping kids!'
}
