import { packedRuntimeFaults } from './package-broadcast-runtime.ts'

/** After packing: `node scripts/check-packaged-broadcast-runtime.ts FOLDER`, the encoder's folder in the packed resources. */
const [, , folder] = process.argv
if (!folder) throw new Error("Name the encoder's folder in the packed resources.")
const faults = await packedRuntimeFaults(folder)
for (const fault of faults) console.error(fault)
process.exit(faults.length === 0 ? 0 : 1)
