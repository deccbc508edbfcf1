export { createGiftChoices, type GiftChoices } from './gift-choices.ts'
export { createGiftField, type GiftField } from './gift-field.ts'
