/** MathML text read into a plain tree, for whoever writes a formula in another format. Broken markup never fails it. */

export interface MathMLNode {
  /** In lower case and without a prefix; "#text" for text. */
  tag: string;
  attrs: Record<string, string>;
  kids: MathMLNode[];
  /** Empty for an element. */
  text: string;
}

/** The first `math` element at the top, or null. */
export function parseMathML(mathml: string): MathMLNode | null {
  return parseMarkup(mathml).kids.find(({ tag }) => tag === 'math') ?? null;
}

/** An element without a name that holds all of the markup. */
export function parseMarkup(mathml: string): MathMLNode {
  const root = node('');
  const open = [root];
  for (const [token, closing, name, attributes = ''] of mathml.matchAll(TOKEN)) {
    const { kids } = open.at(-1)!;
    if (closing) {
      if (open.length > 1) open.pop();
    } else if (name) {
      const element = node(name.replace(/^.*:/, '').toLowerCase());
      for (const [, key, , value] of attributes.matchAll(ATTRIBUTE)) element.attrs[key!] = unescaped(value!);
      kids.push(element);
      if (!token.endsWith('/>')) open.push(element);
    } else if (token[0] !== '<' && (token.trim() || !token.includes('\n'))) {
      kids.push(node('#text', unescaped(token)));
    }
  }
  return root;
}

const TOKEN = /<!--.*?-->|<(\/?)([\w:.-]+)((?:"[^"]*"|'[^']*'|[^"'<>])*)>|<[^<>]*>|[^<]+/gs;
const ATTRIBUTE = /([\w:.-]+)\s*=\s*(["'])(.*?)\2/gs;
const NAMED: Readonly<Record<string, string>> = { lt: '<', gt: '>', quot: '"', amp: '&' };

function node(tag: string, text = ''): MathMLNode {
  return { tag, attrs: {}, kids: [], text };
}

export function unescaped(text: string): string {
  return text.replace(/&(?:(lt|gt|quot|amp)|#(\d+|[xX][\da-fA-F]+));/g, (reference, name, number) => {
    if (name) return NAMED[name]!;
    const code = Number(`0${number}`);
    return code <= 0x10ffff ? String.fromCodePoint(code) : reference;
  });
}
