/** What this service shares with the assistant: the contract, and the pieces that bring outside records into bounds. */
export * from '../../../app/src/base/core/normalize.ts'
export * from '../../../app/src/base/core/service-contract.ts'
