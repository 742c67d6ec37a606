/** A map whose keys come from a pack or a player. Made by `keyed`: no key is special. */
export type Keyed<T> = Record<string, T>

export type BinaryOperator =
  '||' | '&&' | '==' | '!=' | '<' | '<=' | '>' | '>=' | '+' | '-' | '*' | '/' | '%'

export type FormulaNode =
  | { type: 'number'; value: number }
  | { type: 'variable'; name: string; position: number }
  | { type: 'unary'; operator: '-' | '+' | '!'; argument: FormulaNode }
  | { type: 'binary'; operator: BinaryOperator; left: FormulaNode; right: FormulaNode }
  | {
      type: 'conditional'
      condition: FormulaNode
      whenTrue: FormulaNode
      whenFalse: FormulaNode
    }
  | { type: 'call'; name: string; args: FormulaNode[]; position: number }

export type FormulaValue = number | boolean

/** Named values a formula may read; nested records are reached by dotted names, by own members only. */
export type Scope = Record<string, unknown>

/** A formula as a pack wrote it, with the tree it was parsed into once at load. */
export interface Formula {
  formula: string
  ast: FormulaNode
  /** The names the tree reads, in order of first appearance. */
  variables: string[]
}
