// An answer's first characters can be written for the model. Here are the grammars of what is left to write, or of the one
// value that is open.
import { type AnswerSchema, closedTuple, GrammarBuilder, gbnfLiteral, oneKeyObject } from './builder.ts';

const ONE_KEY_OPENED = /^\{\s*"$/;
const VALUE_OPENED = /^([\s\S]*)"([^"\\]+)"\s*:\s*"$/;
/** A value whose first characters are there. */
const VALUE_BEGUN = /^([\s\S]*"[^"\\]+"\s*:\s*")(?:[^"\\]|\\[\s\S])+$/;

export function tupleOpenedAt(
  schema: AnswerSchema,
  opened: string,
): { items: readonly AnswerSchema[]; at: number } | undefined {
  const items = closedTuple(schema);
  const head = /^\[([\s\S]*)"$/.exec(opened.trim())?.[1]?.trim();
  if (!items || head === undefined) return undefined;
  const before = head === '' ? [] : head.endsWith(',') ? parsed(`[${head.slice(0, -1)}]`) : undefined;
  return Array.isArray(before) && before.length < items.length ? { items, at: before.length } : undefined;
}

/** Only while the properties are written in their order, and none of the rest may be left out. */
export function openedAt(
  schema: AnswerSchema,
  opened: string,
): { properties: Readonly<Record<string, AnswerSchema>>; names: string[]; at: number } | undefined {
  const [, head = '', key] = VALUE_OPENED.exec(opened) ?? [];
  const { type, properties, required } = schema;
  if (key === undefined || type !== 'object' || !properties) return undefined;
  const text = head.trim();
  const before =
    text === '{'
      ? {}
      : text.startsWith('{') && text.endsWith(',')
        ? parsed(`${text.slice(0, -1)}}`)
        : undefined;
  if (!before || typeof before !== 'object' || Array.isArray(before)) return undefined;
  const names = Object.keys(properties);
  const written = Object.keys(before);
  const at = written.length;
  const isInOrder = written.every((name, n) => name === names[n]) && names[at] === key;
  const isRequired = names.slice(at).every((name) => Array.isArray(required) && required.includes(name));
  return isInOrder && isRequired ? { properties, names, at } : undefined;
}

/** Of everything that follows the opened text; nothing when it can't be told. */
export function schemaToGbnfAfter(schema: AnswerSchema, opened: string): string | undefined {
  const builder = new GrammarBuilder();
  const oneKey = oneKeyObject(schema);
  if (oneKey) {
    if (!ONE_KEY_OPENED.test(opened.trim())) return undefined;
    const keys = builder.rule(oneKey.keys.map((key) => gbnfLiteral(`${bodyOf(key)}"`)).join(' | '));
    return builder.build(`${keys} ws ":" ws ${builder.of(oneKey.value)} ws "}"`);
  }
  const tuple = tupleOpenedAt(schema, opened);
  if (tuple) {
    const head = openStringBody(builder, tuple.items[tuple.at]!);
    const rest = tuple.items.slice(tuple.at + 1).map((item) => `ws "," ws ${builder.of(item)}`);
    return head && builder.build([head, ...rest, 'ws "]"'].join(' '));
  }
  const begun = VALUE_BEGUN.exec(opened)?.[1];
  const open = openedAt(schema, begun ?? opened);
  if (!open) return undefined;
  const { properties, names, at } = open;
  const own = properties[names[at]!]!;
  if (begun !== undefined && enumBodies(own)) return undefined;
  const head = openStringBody(builder, own);
  const rest = names
    .slice(at + 1)
    .map((name) => `ws "," ws ${gbnfLiteral(JSON.stringify(name))} ws ":" ws ${builder.of(properties[name]!)}`);
  return head && builder.build([head, ...rest, 'ws "}"'].join(' '));
}

/** Of the open key or value alone, when it is one of a few. */
export function schemaValueGbnf(schema: AnswerSchema, opened: string): string | undefined {
  const alternatives = (bodies: readonly string[]) => `root ::= ${bodies.map(gbnfLiteral).join(' | ')}\n`;
  const oneKey = oneKeyObject(schema);
  if (oneKey) return ONE_KEY_OPENED.test(opened.trim()) ? alternatives(oneKey.keys.map(bodyOf)) : undefined;
  const tuple = tupleOpenedAt(schema, opened);
  const open = tuple ? undefined : openedAt(schema, opened);
  const own = tuple ? tuple.items[tuple.at] : open?.properties[open.names[open.at]!];
  const bodies = own && enumBodies(own);
  return bodies && alternatives(bodies);
}

/** The rest of an opened string with its closing quote; nothing for what is no string. */
export function openStringBody(builder: GrammarBuilder, schema: AnswerSchema): string | undefined {
  const bodies = enumBodies(schema);
  if (bodies) return `(${bodies.map((body) => gbnfLiteral(`${body}"`)).join(' | ')})`;
  return schema.type === 'string' && !schema.enum ? `${builder.characters(schema)} "\\""` : undefined;
}

/** As they stand between the quotes of a JSON string. */
export function enumBodies(schema: AnswerSchema): string[] | undefined {
  const values = schema.const === undefined ? schema.enum : [schema.const];
  if (!values?.length || !values.every((value) => typeof value === 'string')) return undefined;
  return (values as string[]).map(bodyOf);
}

function bodyOf(text: string): string {
  return JSON.stringify(text).slice(1, -1);
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}
