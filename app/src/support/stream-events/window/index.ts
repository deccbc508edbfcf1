export { GiftSizeEditor, type GiftSizeEditorHost } from './gift-size-editor.ts'
