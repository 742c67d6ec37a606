// What the rest of the program may use of the rules engine. Reads files, so the page never imports it.

export { blankCharacter, isBlank, isMadeAlike } from './character/blank.ts'
export { sanitizeCharacter } from './character/clean.ts'
export { buildListRoll } from './character/list-roll.ts'
export { resolveCharacter } from './character/resolve.ts'
export { applyRest } from './character/rest.ts'
export { buildRoll } from './character/roll.ts'
export { collectVariables, compute, evaluate as evaluateFormula } from './formula/evaluate.ts'
export { FormulaError, parse as parseFormula } from './formula/parse.ts'
export { loadPack, loadPackDirectory, loadPackFile, PACK_ENDING, packFilesIn } from './pack/load.ts'
export { formatProblems, PackError } from './pack/problems.ts'
