/**
 * Loads the letters of these words in the typefaces that the elements wear. Who measures text before that measures another
 * typeface.
 */
export async function loadWornLetters(elements: readonly Element[], words: string): Promise<void> {
  const faces = elements.map((element) => {
    const { fontStyle, fontWeight, fontFamily } = getComputedStyle(element)
    return `${fontStyle} ${fontWeight} 1em ${fontFamily}`
  })
  await Promise.all([...new Set(faces)].map((face) => document.fonts?.load(face, words)))
}
