const DRAWN_BY_THE_PROCESSOR = /swiftshader|llvmpipe|softpipe|basic render|software/i

let known: boolean | undefined

/** Whether this computer draws with a graphics card. Else a moving scene keeps the processor busy, beside the game. */
export function hasGraphicsCard(): boolean {
  if (known !== undefined) return known
  const context = document.createElement('canvas').getContext('webgl')
  const names = context?.getExtension('WEBGL_debug_renderer_info')
  const renderer: unknown = context?.getParameter(names ? names.UNMASKED_RENDERER_WEBGL : context.RENDERER)
  context?.getExtension('WEBGL_lose_context')?.loseContext()
  known = typeof renderer === 'string' && !DRAWN_BY_THE_PROCESSOR.test(renderer)
  return known
}
