/*
 * Checks grammars by what they accept rather than by their wording: accepts compiles a grammar
 * into matching functions and runs a text through them, going back whenever a later part fails.
 * Tables pair schemas with values that must pass or be refused, first for whole answers and then
 * for answers that are already partly written. For the latter, the grammar has to cover just the
 * remaining text. A few exact comparisons cover escaping, the place where an opening stops, and
 * the short grammars of a single open value.
 */
import { expect, test } from 'vitest';
import { type AnswerSchema, gbnfLiteral, schemaToGbnf } from './builder.ts';
import { planHealing } from './healing.ts';
import { openedAt, schemaToGbnfAfter, schemaValueGbnf, tupleOpenedAt } from './opened-answer.ts';

const FORM: AnswerSchema = { type: 'string', enum: ['text', 'none'] };
const TEXT: AnswerSchema = { type: 'string' };
const ANSWER: AnswerSchema = {
  type: 'object',
  properties: { form: FORM, text: TEXT },
  required: ['form', 'text'],
};
/**
 * items and both limits have to agree with the two listed items; if one of them changes,
 * closedTuple no longer recognizes the pair and the plain list is tested instead.
 */
const TUPLE: AnswerSchema = {
  type: 'array',
  prefixItems: [FORM, TEXT],
  items: false,
  minItems: 2,
  maxItems: 2,
};
/**
 * The quote in the second key makes it pass through both kinds of escaping, JSON's and the
 * grammar's.
 */
const ONE_KEY: AnswerSchema = {
  type: 'object',
  propertyNames: { enum: ['a', 'b"c'] },
  additionalProperties: TEXT,
  minProperties: 1,
  maxProperties: 1,
};

test('texts are written as the engine reads them', () => {
  expect(gbnfLiteral('a\t"\\\n\u0001\u007f😀')).toBe('"a\\t\\"\\\\\\n\\x01\\x7f😀"');
});

// The blank before the half word moves into the literal with it, be it a plain or a no-break one.
// An empty word leaves nothing to take back.
test.each([
  ['one tw', 'tw', { prefill: 'one', literal: ' tw' }],
  ['one\u00a0', 'tw', { prefill: 'one', literal: '\u00a0tw' }],
  ['one', '', undefined],
])('half a word is taken back from %j', (prefill, word, plan) => {
  expect(planHealing(prefill, word)).toEqual(plan);
});

// at counts from 0. Opening a third item of a pair, leaving out the comma or starting with the
// second property gives no place.
test('where an opened answer stands', () => {
  expect(
    ['["', '["text", "', '["a","b","', '["a" "'].map((opened) => tupleOpenedAt(TUPLE, opened)?.at),
  ).toEqual([0, 1, undefined, undefined]);
  expect(
    ['{"form":"', '{"form": "text", "text":"', '{"text":"'].map((opened) => openedAt(ANSWER, opened)?.at),
  ).toEqual([0, 1, undefined]);
  // The same opening has no place once text may be left out.
  expect(openedAt({ ...ANSWER, required: ['form'] }, '{"form":"')).toBeUndefined();
});

/** Reads a grammar as the engine does, by going back and trying again. */
function accepts(grammar: string, text: string): boolean {
  const rules = new Map(
    grammar
      .trim()
      .split('\n')
      .map(
        (line) => [line.slice(0, line.indexOf(' ::=')), line.slice(line.indexOf('::=') + 3).trim()] as const,
      ),
  );
  const parse = (body: string) => {
    let at = 0;
    const skip = () => {
      while (body[at] === ' ') at++;
    };
    // Tries to match at from and calls then with each end it finds until one call succeeds. A
    // false from then sends the search back to the next possibility, which is how a repetition
    // gives up characters it took too eagerly.
    type Match = (from: number, then: (to: number) => boolean) => boolean;
    const character = (): string => {
      if (body[at] !== '\\') return body[at++]!;
      const next = body[++at]!;
      at++;
      // The first argument is read before at moves, so the slice covers just the two hex digits.
      if (next === 'x') return String.fromCharCode(Number.parseInt(body.slice(at, (at += 2)), 16));
      return { n: '\n', r: '\r', t: '\t' }[next] ?? next;
    };
    const atom = (): Match => {
      if (body[at] === '"') {
        at++;
        let word = '';
        while (body[at] !== '"') word += character();
        at++;
        return (from, then) => text.startsWith(word, from) && then(from + word.length);
      }
      if (body[at] === '[') {
        const isNot = body[++at] === '^';
        if (isNot) at++;
        const ranges: [string, string][] = [];
        while (body[at] !== ']') {
          const first = character();
          if (body[at] === '-' && body[at + 1] !== ']') {
            at++;
            ranges.push([first, character()]);
          } else ranges.push([first, first]);
        }
        at++;
        return (from, then) =>
          from < text.length &&
          ranges.some(([a, b]) => text[from]! >= a && text[from]! <= b) !== isNot &&
          then(from + 1);
      }
      if (body[at] === '(') {
        at++;
        const inner = choice();
        at++;
        return inner;
      }
      const name = /^[\w-]+/.exec(body.slice(at))![0];
      at += name.length;
      // The rule is looked up while matching, not while parsing. value, list and map name each
      // other, so compiling them at once would never end.
      return (from, then) => compiled(name)(from, then);
    };
    const repeated = (): Match => {
      const one = atom();
      const count = /^\{(\d+)(?:,(\d*))?\}/.exec(body.slice(at));
      const mark = count ? '' : /^[*+?]/.exec(body.slice(at))?.[0];
      if (!count && !mark) return one;
      at += count ? count[0].length : 1;
      const least = count ? Number(count[1]) : mark === '+' ? 1 : 0;
      // {2} has no second group and falls back to the first number; {2,} has an empty one, which
      // means no end.
      const most = count
        ? (count[2] ?? count[1])
          ? Number(count[2] ?? count[1])
          : Number.POSITIVE_INFINITY
        : mark === '?'
          ? 1
          : Number.POSITIVE_INFINITY;
      // Takes another round first and stops only if that fails. Once least is reached, a round
      // that matched nothing isn't followed further, since repeating something that can be empty
      // would otherwise go on forever.
      const more =
        (n: number): Match =>
        (from, then) =>
          (n < most && one(from, (to) => (to > from || n < least) && more(n + 1)(to, then))) ||
          (n >= least && then(from));
      return more(0);
    };
    const sequence = (): Match => {
      const parts: Match[] = [];
      for (skip(); at < body.length && body[at] !== '|' && body[at] !== ')'; skip()) parts.push(repeated());
      // Built from the last part backwards, so that each part gets the rest of the sequence as
      // what follows. An empty alternative matches without moving.
      return parts.reduceRight<Match>(
        (rest, part) => (from, then) => part(from, (to) => rest(to, then)),
        (from, then) => then(from),
      );
    };
    const choice = (): Match => {
      const choices = [sequence()];
      while (body[at] === '|') {
        at++;
        choices.push(sequence());
      }
      return (from, then) => choices.some((one) => one(from, then));
    };
    return choice();
  };
  const known = new Map<string, ReturnType<typeof parse>>();
  const compiled = (name: string) => {
    if (!known.has(name)) known.set(name, parse(rules.get(name)!));
    return known.get(name)!;
  };
  // Reaching the end of the text is part of the match, so a grammar that fits only its beginning
  // refuses it.
  return compiled('root')(0, (to) => to === text.length);
}

// Each row holds a name, a schema, the allowed values and the refused ones. Among the refused, {
// b: [], a: 1 } has the right properties in the wrong order. The allowed 2e10 is written out as
// 20000000000, so it passes through integer without an exponent.
test.each<[string, AnswerSchema, unknown[], unknown[]]>([
  ['an answer', ANSWER, [{ form: 'none', text: 'a "b" \\ é\n' }], [{ form: 'x', text: '' }, { form: 'text' }]],
  ['a pair', TUPLE, [['text', 'x']], [['text']]],
  ['one key', ONE_KEY, [{ 'b"c': 'x' }], [{}, { c: 'x' }, { a: 'x', 'b"c': '' }]],
  [
    'what may be left out',
    {
      type: 'object',
      properties: {
        a: { type: 'integer' },
        b: { type: 'array', items: { type: 'number' }, maxItems: 2 },
        c: { type: 'boolean' },
      },
      required: ['b'],
    },
    [{ a: -1, b: [], c: true }, { b: [1.5, 2e10] }, { b: [1], c: false }],
    [{ a: 1 }, { b: [1, 2, 3] }, { a: 1.5, b: [] }, { b: [], a: 1 }],
  ],
  [
    'lists of so many short texts',
    { type: 'array', items: { type: 'string', maxLength: 3 }, minItems: 2 },
    [['abc', '']],
    [['a'], ['abcd', 'a']],
  ],
  ['anything', {}, [null, [{ a: [1, 'x', { b: {} }] }]], []],
  ['any object', { type: 'object' }, [{}, { a: [1, 'x', null] }], [[1], 'x']],
  ['a choice', { anyOf: [{ type: 'null' }, { const: 5 }] }, [null, 5], [6]],
])('the grammar of %s takes what the schema allows, and nothing else', (_, schema, allowed, refused) => {
  const grammar = schemaToGbnf(schema);
  // readGrammar takes no underscore in a rule's name, so none may appear.
  expect(grammar).not.toMatch(/^\w*_\w* ::=/m);
  for (const value of allowed) {
    expect(accepts(grammar, JSON.stringify(value)), JSON.stringify(value)).toBe(true);
    // The indented form puts line breaks and blanks between the parts, which tries the places
    // where ws stands.
    expect(accepts(grammar, JSON.stringify(value, null, 1)), JSON.stringify(value)).toBe(true);
  }
  for (const value of refused)
    expect(accepts(grammar, JSON.stringify(value)), JSON.stringify(value)).toBe(false);
});

// The opening already holds the quote, so the rest starts inside the text: none" and not "none".
// The wrong rests have an unlisted value or key, no closing, or one item too few.
test.each([
  [ANSWER, '{"form":"', 'none","text":"x"}', 'x","text":"x"}'],
  [ANSWER, '{"form":"text","text":"He', 'llo"}', 'llo'],
  [TUPLE, '["', 'text", "x"]', 'text"]'],
  [ONE_KEY, '{ "', 'a": "x"}', 'c":"x"}'],
])('the rest of an opened answer: %j after %s', (schema, opened, rest, wrong) => {
  const grammar = schemaToGbnfAfter(schema, opened)!;
  expect([accepts(grammar, rest), accepts(grammar, wrong)]).toEqual([true, false]);
  // Checks the row itself: opening and rest together must be valid JSON.
  expect(() => JSON.parse(opened + rest)).not.toThrow();
});

// These openings stop inside a listed value, in the middle of an escape and inside a key.
test('what can’t be continued has no grammar, and an open value of a few has its own', () => {
  expect([
    schemaToGbnfAfter(ANSWER, '{"form":"te'),
    schemaToGbnfAfter(ANSWER, '{"form":"text","text":"a\\'),
    schemaToGbnfAfter(ONE_KEY, '{"a'),
  ]).toEqual([undefined, undefined, undefined]);
  expect(schemaValueGbnf(ANSWER, '{"form":"')).toBe('root ::= "text" | "none"\n');
  // The key b"c is b\"c in JSON, and its backslash and quote are each escaped again for the
  // grammar. The surrounding JSON quotes are absent, as only the inside of the open text is
  // described.
  expect(schemaValueGbnf(ONE_KEY, '{"')).toBe('root ::= "a" | "b\\\\\\"c"\n');
  // Free text has no few values to list.
  expect(schemaValueGbnf(ANSWER, '{"form":"text","text":"')).toBeUndefined();
});
