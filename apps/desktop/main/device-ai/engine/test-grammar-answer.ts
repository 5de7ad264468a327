// Writes a text that a grammar allows, as a well-behaved model would: the first of several choices, lists with two items,
// and short phrases where any text may stand.

type Node =
  | { kind: 'text'; text: string }
  | { kind: 'letters'; isNot: boolean; ranges: [number, number][] }
  | { kind: 'rule'; name: string }
  | { kind: 'all'; parts: Node[] }
  | { kind: 'one'; choices: Node[] }
  | { kind: 'times'; node: Node; least: number; most: number };

/**
 * phraseOf hands these out in turn, so the texts of one answer differ until the seventh begins
 * again with the first.
 */
const PHRASES = [
  'A quiet start',
  'What people need',
  'Three small steps',
  'The way there',
  'Where it leads',
  'More to read',
];
/**
 * Limits how deep write may go. With root ::= "a" root each pass goes deeper, so writing stops
 * with a clear error instead of overflowing the stack.
 */
const DEEPEST = 200;

/** Throws when the grammar can't be read. */
export function grammarAnswer(grammar: string): string {
  const rules = readGrammar(grammar);
  let phrase = 0;

  // Follows one name only. When a rule's body is just another rule's name, the result is still a
  // 'rule' node and write takes the next step one level deeper, so names that circle run into
  // DEEPEST.
  const resolved = (node: Node): Node => {
    if (node.kind !== 'rule') return node;
    const rule = rules.get(node.name);
    if (!rule) throw new Error(`Undefined rule: ${node.name}`);
    return rule;
  };
  // Looks through a rule name and first choices for a single set of letters. A rule like char,
  // whose first choice is such a set, counts as that set, so char* becomes a phrase and not one
  // lone letter.
  const lettersOf = (node: Node): (Node & { kind: 'letters' }) | undefined => {
    const known = resolved(node);
    if (known.kind === 'letters') return known;
    if (known.kind === 'one') return lettersOf(known.choices[0]!);
    return known.kind === 'all' && known.parts.length === 1 ? lettersOf(known.parts[0]!) : undefined;
  };
  const write = (node: Node, depth: number): string => {
    if (depth > DEEPEST) throw new Error('The grammar never ends');
    const known = resolved(node);
    switch (known.kind) {
      case 'text':
        return known.text;
      case 'letters':
        return fitting(known, 'a');
      case 'all':
        return known.parts.map((part) => write(part, depth + 1)).join('');
      case 'one':
        return write(known.choices[0]!, depth + 1);
      case 'rule':
        return write(known, depth + 1);
      case 'times': {
        const { node: inner, least, most } = known;
        const letters = lettersOf(inner);
        if (letters) return phraseOf(letters, least, most);
        // A repeated text such as "-"? is written only as often as it must be, here not at all,
        // while a group gets at least one round if most allows it. In (item (ws "," ws item)*)?
        // the outer and the inner group each run once, which makes the two items.
        const count = inner.kind === 'text' ? least : Math.min(most, Math.max(least, 1));
        return Array.from({ length: count }, () => write(inner, depth + 1)).join('');
      }
    }
  };
  const phraseOf = (letters: Node & { kind: 'letters' }, least: number, most: number) => {
    // Digits and blanks: no more of them than must be.
    const isProse = allows(letters, 'e') && allows(letters, 't') && allows(letters, ' ');
    // So [0-9]{0,15} gives nothing and [0-9a-fA-F]{4} gives 0000.
    if (!isProse) return fitting(letters, '0').repeat(least);
    const words = PHRASES[phrase++ % PHRASES.length]!;
    // "A quiet start" has 13 letters: a least of 20 starts it over for the last 7, and a most of 5
    // cuts it to "A qui". An endless most is harmless, as Math.min picks the finite length.
    return Array.from({ length: Math.min(most, Math.max(least, words.length)) }, (_, at) =>
      fitting(letters, words[at % words.length]!),
    ).join('');
  };
  return write({ kind: 'rule', name: 'root' }, 0);
}

function allows({ isNot, ranges }: Node & { kind: 'letters' }, letter: string): boolean {
  const code = letter.codePointAt(0)!;
  return ranges.some(([from, to]) => code >= from && code <= to) !== isNot;
}

function fitting(letters: Node & { kind: 'letters' }, wanted: string): string {
  if (allows(letters, wanted)) return wanted;
  // Printable characters from 'a' (32 + 65) to '~', then from the blank up to the backtick, so
  // lower case wins: [eE] gives e. A set with none of them falls back to the start of its first
  // range.
  const other = Array.from({ length: 95 }, (_, at) => String.fromCharCode(32 + ((at + 65) % 95)));
  const found = other.find((letter) => allows(letters, letter));
  return found ?? String.fromCodePoint(letters.ranges[0]![0]);
}

function readGrammar(grammar: string): Map<string, Node> {
  const rules = new Map<string, Node>();
  for (const line of grammar.split('\n')) {
    if (line.trim() === '') continue;
    // A rule has to fit on one line, and its name may hold letters, digits and hyphens only. An
    // underscore in a name makes the whole grammar unreadable here.
    const [, name, body] = /^([a-zA-Z\d-]+)\s*::=(.*)$/.exec(line) ?? [];
    if (name === undefined || body === undefined)
      throw new Error(`Failed to parse grammar: ${line.slice(0, 40)}`);
    rules.set(name, readBody(body));
  }
  return rules;
}

const ESCAPED: Record<string, string> = { n: '\n', r: '\r', t: '\t', '\\': '\\', '"': '"', '[': '[', ']': ']' };

/**
 * Descends through the body: choice splits alternatives, repeated reads one item with its mark,
 * single reads the item itself and returns to choice for a bracketed group. They share the
 * position at, so each must leave it right behind what it has read.
 */
function readBody(body: string): Node {
  let at = 0;
  const skip = () => {
    while (/\s/.test(body[at] ?? '')) at++;
  };
  const fail = (): never => {
    throw new Error(`Failed to parse grammar at "${body.slice(at, at + 20)}"`);
  };
  const letter = (): string => {
    // Ends the loops in single that wait for a closing quote or bracket; without it an unclosed
    // one would run on past the end.
    if (at >= body.length) fail();
    if (body[at] !== '\\') {
      const found = String.fromCodePoint(body.codePointAt(at)!);
      at += found.length;
      return found;
    }
    const next = body[at + 1] ?? '';
    const digits = { x: 2, u: 4, U: 8 }[next];
    if (digits) {
      // For \x1F the position moves by 4 and the last two characters, 1F, are read as 31.
      at += 2 + digits;
      return String.fromCodePoint(Number.parseInt(body.slice(at - digits, at), 16));
    }
    at += 2;
    return ESCAPED[next] ?? fail();
  };
  const single = (): Node => {
    const sign = body[at];
    if (sign === '"') {
      let text = '';
      for (at++; body[at] !== '"'; ) text += letter();
      at++;
      return { kind: 'text', text };
    }
    if (sign === '[') {
      const isNot = body[++at] === '^';
      if (isNot) at++;
      const ranges: [number, number][] = [];
      while (body[at] !== ']') {
        const from = letter().codePointAt(0)!;
        // A hyphen right before the closing bracket stands for itself: [a-] holds a and the
        // hyphen.
        const isRange = body[at] === '-' && body[at + 1] !== ']';
        if (isRange) at++;
        ranges.push([from, isRange ? letter().codePointAt(0)! : from]);
      }
      at++;
      return { kind: 'letters', isNot, ranges };
    }
    if (sign === '(') {
      at++;
      const inner = choice();
      if (body[at++] !== ')') fail();
      return inner;
    }
    const name = /^[a-zA-Z\d-]+/.exec(body.slice(at))?.[0] ?? fail();
    at += name.length;
    return { kind: 'rule', name };
  };
  const repeated = (): Node => {
    const node = single();
    const [mark, least, comma, most] = /^(?:[*+?]|\{(\d+)(,?)(\d*)\})/.exec(body.slice(at)) ?? [];
    if (!mark) return node;
    at += mark.length;
    const any = Number.POSITIVE_INFINITY;
    if (mark === '*') return { kind: 'times', node, least: 0, most: any };
    if (mark === '+') return { kind: 'times', node, least: 1, most: any };
    if (mark === '?') return { kind: 'times', node, least: 0, most: 1 };
    return {
      kind: 'times',
      node,
      least: Number(least),
      most: most ? Number(most) : comma ? any : Number(least),
    };
  };
  const choice = (): Node => {
    const choices: Node[] = [];
    do {
      if (choices.length > 0) at++;
      const parts: Node[] = [];
      for (skip(); at < body.length && body[at] !== '|' && body[at] !== ')'; skip()) parts.push(repeated());
      // An empty alternative becomes an 'all' without parts, which is written as nothing. A lone
      // part stays unwrapped, so that write still recognizes ("-")? as a repeated text.
      choices.push(parts.length === 1 ? parts[0]! : { kind: 'all', parts });
    } while (body[at] === '|');
    return choices.length === 1 ? choices[0]! : { kind: 'one', choices };
  };
  const whole = choice();
  return at < body.length ? fail() : whole;
}
