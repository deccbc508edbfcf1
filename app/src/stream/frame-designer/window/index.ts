export { FrameDesigner } from './frame-designer.ts'
