import type { OverlayDesignProposal, OverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'
import { compileCompositionOperations } from './composition.ts'
import { exactCompositionOperations } from './exact-composition.ts'
import { exactOverlayTheme } from './exact-theme.ts'

/** What a request comes to that says all there is to know; nothing where a part of it isn't a complete command. */
export function exactDesign(
  prompt: string,
  request: OverlayDesignRequest,
  composes = true,
): OverlayDesignProposal | undefined {
  const theme = exactOverlayTheme(prompt)
  if (theme) return { version: 1, canvasFormat: request.canvasFormat, theme, widgets: [] }
  const ops = composes ? exactCompositionOperations(prompt, request) : undefined
  return ops && compileCompositionOperations(JSON.stringify({ ops }), request)
}
