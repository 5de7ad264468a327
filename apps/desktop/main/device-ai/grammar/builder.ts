// Turns JSON schemas into grammars, so that a model can write nothing else. Only what our own answers use is known.

export interface AnswerSchema {
  type?: string;
  enum?: readonly unknown[];
  const?: unknown;
  properties?: Readonly<Record<string, AnswerSchema>>;
  required?: readonly string[];
  additionalProperties?: AnswerSchema | boolean;
  propertyNames?: AnswerSchema;
  minProperties?: number;
  maxProperties?: number;
  items?: AnswerSchema | false;
  prefixItems?: readonly AnswerSchema[];
  minItems?: number;
  maxItems?: number;
  minLength?: number;
  maxLength?: number;
  anyOf?: readonly AnswerSchema[];
  oneOf?: readonly AnswerSchema[];
}

/** The engine takes a longer repetition for one without an end. */
const MOST_REPEATS = 1999;

/**
 * Bodies in the grammar's own notation, added to a grammar only when asked for. The first choice
 * of ws is empty, and blanks after a line break are limited to 20, so a model can't go on
 * indenting without end. char takes either a plain character or one whole JSON escape, never a
 * bare quote or backslash.
 */
const SHARED_RULES = {
  ws: '| " " | "\\n" [ \\t]{0,20}',
  char: '[^"\\\\\\x00-\\x1F\\x7F] | "\\\\" (["\\\\/bfnrt] | "u" [0-9a-fA-F]{4})',
  integer: '"-"? ("0" | [1-9] [0-9]{0,15})',
  number: 'integer ("." [0-9]{1,15})? ([eE] [-+]? [0-9]{1,3})?',
  string: '"\\"" char* "\\""',
  value: 'string | number | "true" | "false" | "null" | list | map',
  list: '"[" ws (value (ws "," ws value)*)? ws "]"',
  map: '"{" ws (string ws ":" ws value (ws "," ws string ws ":" ws value)*)? ws "}"',
};
type SharedRule = keyof typeof SHARED_RULES;

/** Which others a shared rule names. */
const NEEDS: Partial<Record<SharedRule, SharedRule[]>> = {
  number: ['integer'],
  string: ['char'],
  value: ['string', 'number', 'list', 'map', 'ws'],
  map: ['value'],
};

export class GrammarBuilder {
  readonly #rules: string[] = [];
  /**
   * ws is present from the start because the bodies below name it without calling shared.
   */
  readonly #shared = new Set<SharedRule>(['ws']);
  readonly #known = new Map<string, string>();

  /** Gives the new rule's name. */
  rule(body: string): string {
    // Equal bodies share one rule, which keeps the grammar small where a schema repeats itself.
    const known = this.#known.get(body);
    if (known) return known;
    const name = `r${this.#rules.length}`;
    this.#rules.push(`${name} ::= ${body}`);
    this.#known.set(body, name);
    return name;
  }

  /**
   * Adds the rule and, through NEEDS, those it names. The name goes into the set before the others
   * are followed, because value needs map and map needs value. list has no entry of its own, as it
   * comes in only through value, which brings the rest along.
   */
  shared(name: SharedRule): string {
    if (!this.#shared.has(name)) {
      this.#shared.add(name);
      for (const needed of NEEDS[name] ?? []) this.shared(needed);
    }
    return name;
  }

  /** What accepts one value of the schema. */
  of(schema: AnswerSchema): string {
    // The order of these checks decides: a schema with choices is read by them alone, and the
    // one-key object and the closed tuple must be caught before the switch would treat them as a
    // plain object or list. Each way out gives a single rule name, so the result can stand inside
    // a longer sequence without brackets.
    const choices = schema.anyOf ?? schema.oneOf;
    if (choices) return this.rule(choices.map((choice) => this.of(choice)).join(' | '));
    // Compared with undefined, so that a const of null still counts as a value.
    const values = schema.const === undefined ? schema.enum : [schema.const];
    // Escaped twice, once as JSON and once for the grammar: the value text is written as
    // "\"text\"", with the JSON quotes inside the literal.
    if (values) return this.rule(values.map((value) => gbnfLiteral(JSON.stringify(value))).join(' | '));
    const oneKey = oneKeyObject(schema);
    if (oneKey) {
      // The keys need a rule of their own, since a bare | would split the whole sequence around
      // them.
      const keys = this.rule(oneKey.keys.map((key) => gbnfLiteral(JSON.stringify(key))).join(' | '));
      return this.rule(`"{" ws ${keys} ws ":" ws ${this.of(oneKey.value)} ws "}"`);
    }
    const tuple = closedTuple(schema);
    if (tuple) return this.rule(`"[" ws ${tuple.map((item) => this.of(item)).join(' ws "," ws ')} ws "]"`);
    switch (schema.type) {
      case 'string':
        return this.rule(`"\\"" ${this.characters(schema)} "\\""`);
      case 'integer':
        return this.shared('integer');
      case 'number':
        return this.shared('number');
      case 'boolean':
        return this.rule('"true" | "false"');
      case 'null':
        return this.rule('"null"');
      case 'array':
        return this.#list(schema);
      case 'object':
        return schema.properties ? this.#object(schema) : this.shared('map');
      default:
        return this.shared('value');
    }
  }

  /**
   * Gives a piece of a body, not a rule name. A maxLength of 3 makes char{0,3}. Without a maximum,
   * or with one above MOST_REPEATS, only the difference between empty and not empty is kept: a
   * minLength of 5 makes char+.
   */
  characters({ minLength = 0, maxLength }: AnswerSchema): string {
    this.shared('char');
    if (maxLength !== undefined && maxLength <= MOST_REPEATS) return `char{${minLength},${maxLength}}`;
    return minLength > 0 ? 'char+' : 'char*';
  }

  build(root: string): string {
    const shared = [...this.#shared].map((name) => `${name} ::= ${SHARED_RULES[name]}`);
    return `${[`root ::= ${root}`, ...this.#rules, ...shared].join('\n')}\n`;
  }

  #list({ items, minItems = 0, maxItems }: AnswerSchema): string {
    // Missing or false items turn into an empty schema, which of answers with value.
    const item = this.of(items || {});
    const most = maxItems === undefined ? '' : String(Math.max(0, maxItems - 1));
    // The first item stands apart because it has no comma, so both limits drop by one: minItems 2
    // without a maximum gives {1,}, and maxItems 2 alone gives {0,1} inside an optional group.
    const more = `(ws "," ws ${item}){${Math.max(0, minItems - 1)},${most}}`;
    const all = maxItems === 0 ? '' : `${item} ${more}`;
    return this.rule(`"[" ws ${minItems > 0 ? all : `(${all})?`} ws "]"`);
  }

  /** In their declared order; what isn't required may be left out. */
  #object({ properties = {}, required = [] }: AnswerSchema): string {
    const names = Object.keys(properties);
    // Writes the properties from at onward. isFirst tells whether nothing has been written yet and
    // so whether a comma is due. With a optional and b required, the rule for a offers a followed
    // by b with a comma, or b alone without one.
    const rest = (at: number, isFirst: boolean): string => {
      const name = names[at];
      if (name === undefined) return '""';
      const pair = `${isFirst ? '' : 'ws "," ws '}${gbnfLiteral(JSON.stringify(name))} ws ":" ws ${this.of(properties[name]!)}`;
      const written = `${pair} ${this.rule(rest(at + 1, false))}`;
      // When the property is left out, isFirst is passed on unchanged, so the next one written
      // still knows whether it is the first.
      return required.includes(name) ? written : `${written} | ${this.rule(rest(at + 1, isFirst))}`;
    };
    return this.rule(`"{" ws ${this.rule(rest(0, true))} ws "}"`);
  }
}

/** The grammar of a whole answer. */
export function schemaToGbnf(schema: AnswerSchema): string {
  const builder = new GrammarBuilder();
  // of runs before build is entered, so all rules have been gathered when build lists them.
  return builder.build(builder.of(schema));
}

const ESCAPES: Record<string, string> = { '"': '\\"', '\\': '\\\\', '\n': '\\n', '\r': '\\r', '\t': '\\t' };

/**
 * Keeps a literal on one line, which the format needs as a line break ends a rule. Control
 * characters become two hex digits, such as \x01 for code 1; characters beyond ASCII stay as they
 * are.
 */
export function gbnfLiteral(text: string): string {
  const written = [...text].map((character) => {
    const code = character.codePointAt(0)!;
    if (ESCAPES[character]) return ESCAPES[character];
    return code < 32 || code === 127 ? `\\x${code.toString(16).padStart(2, '0')}` : character;
  });
  return `"${written.join('')}"`;
}

/** An object that is written as one of some keys and its value. */
export function oneKeyObject(schema: AnswerSchema): { keys: string[]; value: AnswerSchema } | undefined {
  const { type, properties, propertyNames, additionalProperties, minProperties, maxProperties } = schema;
  const keys = propertyNames?.enum ?? [];
  const isOne = type === 'object' && !properties && minProperties === 1 && maxProperties === 1;
  // Anything that doesn't fit gives undefined, and of then goes on to its other readings.
  if (!isOne || keys.length === 0 || !keys.every((key) => typeof key === 'string')) return undefined;
  if (!additionalProperties || typeof additionalProperties !== 'object') return undefined;
  return { keys: keys as string[], value: additionalProperties };
}

/** A list whose items are each of their own kind. */
export function closedTuple({
  prefixItems,
  items,
  minItems,
  maxItems,
}: AnswerSchema): readonly AnswerSchema[] | undefined {
  const length = prefixItems?.length ?? 0;
  // All three conditions must hold: no further items, and both limits equal to the number of
  // listed ones. A pair with a minItems of 1 is not closed.
  return length > 0 && items === false && minItems === length && maxItems === length ? prefixItems : undefined;
}
