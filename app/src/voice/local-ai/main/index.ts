export { readOwnResources } from './computer-check.ts'
