/** The gifts that viewers can send on the LIVE page here. */
export const roomGifts = [
  { id: '5655', name: 'Rose', diamondCount: 1 },
  { id: '5827', name: 'Ice Cream Cone', diamondCount: 1 },
  { id: '7934', name: 'Heart Me', diamondCount: 1 },
  { id: '5658', name: 'Perfume', diamondCount: 20 },
  { id: '5879', name: 'Doughnut', diamondCount: 30 },
  { id: '11046', name: 'Galaxy', diamondCount: 1000 },
  { id: '6369', name: 'Lion', diamondCount: 29_999 },
]
