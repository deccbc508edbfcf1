export { type OverlayStudio, startOverlayStudio, studioMedia } from './overlay-studio.ts'
