export { createGiftSizeEditor, type GiftSizeEditor, type GiftSizeEditorHost } from './gift-size-editor.ts'
