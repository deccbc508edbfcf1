/** A module built into one self-contained script text, for code that runs inside another page (`scripts/bundles.ts`). */
declare module '*?script' {
  const script: string
  export default script
}
declare module '*.css' {}
declare module '*.svg' {
  const address: string
  export default address
}
declare module '*.html' {
  const text: string
  export default text
}
