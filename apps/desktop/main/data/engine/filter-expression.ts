// A condition that is put together of comparisons and arithmetic. It is a tree of known operations, never a text that is run.
import type { DatasetExpression } from '#shared/responses/dataset-query.ts';
import { ExprError, litSql } from './sql-text.ts';

/**
 * Turns a condition tree into one SQL text, from the leaves up: fields go through the caller's
 * columnOf, values through litSql. An operation only picks its sign from this table or becomes
 * AND, OR or NOT; its own text is never copied into the SQL.
 */
const TWO_SIDED = new Map([
  ...(['<', '<=', '>', '>=', '+', '-', '*', '/'] as const).map((sign) => [sign, sign] as const),
  ...([
    ['=', '='],
    ['==', '='],
    ['!=', '<>'],
    ['<>', '<>'],
  ] as const),
]) as ReadonlyMap<string, string>;
const DEEPEST = 50;

export function compileExpr(
  expression: DatasetExpression,
  columnOf: (field: string) => string,
  depth = 0,
): string {
  // The root has depth 0, so 51 levels pass and the next one throws.
  if (depth > DEEPEST) throw new ExprError('the condition is nested too deeply');
  if (!expression || typeof expression !== 'object')
    throw new ExprError('a condition is {op, args}, {field} or {value}');
  if ('field' in expression) return columnOf(expression.field);
  if ('value' in expression) return litSql(expression.value);
  const args = Array.isArray(expression.args)
    ? expression.args.map((arg) => compileExpr(arg, columnOf, depth + 1))
    : [];
  const { op } = expression;
  if ((op === 'and' || op === 'or') && args.length > 0)
    return `(${args.join(op === 'and' ? ' AND ' : ' OR ')})`;
  if (op === 'not' && args.length === 1) return `(NOT ${args[0]})`;
  const sign = TWO_SIDED.get(op);
  // The parentheses keep the tree's grouping: a sum inside a product stays a sum.
  if (sign && args.length === 2) return `(${args[0]} ${sign} ${args[1]})`;
  throw new ExprError(`"${String(op).slice(0, 40)}" with ${args.length} parts is no condition`);
}
