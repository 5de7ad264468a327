// Forms and quizzes that AI wrote into a page are connected to the place where their answers are kept.
import { TagReader } from '../markup-tags.ts';
import { BESPOKE_CAPTURE_WIRED_MARKER, CAPTURE_BRIDGE } from './capture-bridge.ts';

export interface CaptureSource {
  /** An identifier that names the source in the page's scripts. */
  alias: string;
  kind: 'form' | 'quiz';
  /** The names of a form's fields; a quiz has none. */
  fields: string[];
}

export function bespokeNeedsCaptureWiring(html: unknown): boolean {
  return (
    typeof html === 'string' &&
    !html.includes(BESPOKE_CAPTURE_WIRED_MARKER) &&
    /\sdata-lx-(?:quiz|form)\s*=\s*["']/i.test(html)
  );
}

/**
 * Turns any name into an alias: "Customer sign-up form" becomes `customerSignUpForm`. Of a name such as "Опрос" no letter would be
 * left, so a number made of it tells it from others.
 */
export function aliasFromRaw(raw: string): string {
  const name = raw.trim();
  const alias = foldedAlias(name);
  if (/[a-z]/i.test(name) || !/\p{L}/u.test(name)) return alias;
  let sum = 0;
  for (const letter of name) sum = (sum * 31 + letter.codePointAt(0)!) % 2 ** 32;
  return alias + sum.toString(36);
}

/** The alias by its letters alone, which pages that were connected earlier go on using for every name. */
export function foldedAlias(raw: string): string {
  const name = raw.trim();
  if (/^[a-z]\w*$/i.test(name)) return name.slice(0, 40);
  const words = name.split(/[^a-z0-9]+/i).filter(Boolean);
  const alias = words
    .map((word, i) => (i ? word[0]!.toUpperCase() + word.slice(1).toLowerCase() : word.toLowerCase()))
    .join('')
    .slice(0, 40);
  if (!alias) return 'capture';
  return /^\d/.test(alias) ? `d${alias}` : alias;
}

/** What the answer of a control with this name is kept under. A page may name its fields in any script. */
export function answerName(control: string): string {
  return control
    .replace(/[^\p{L}\p{M}\p{N}_]+/gu, '_')
    .replace(/^_+|_+$/g, '')
    .slice(0, 60);
}

/** The page's sources, each alias once: the first form with it counts. */
export function bespokeCaptureSourcesFromHtml(html: unknown): CaptureSource[] {
  if (typeof html !== 'string') return [];
  const sources = new Map<string, CaptureSource>();
  // Of very many forms that never end, each would be looked for up to the end of the page.
  const lastEnd = Array.from(html.matchAll(/<\/form\s*>/gi), ({ index, 0: end }) => index + end.length).at(-1);
  for (const [, tag = '', inner = ''] of html
    .slice(0, lastEnd ?? 0)
    .matchAll(/<form\b((?:"[^"]*"|'[^']*'|[^>"'])*)>([\s\S]*?)<\/form\s*>/gi)) {
    const quiz = quoted(tag, 'data-lx-quiz');
    const form = quoted(tag, 'data-lx-form');
    if (quiz === null && form === null) continue;
    const kind = quiz === null ? 'form' : 'quiz';
    const alias = aliasFromRaw((quiz ?? form) || kind);
    if (!sources.has(alias))
      sources.set(alias, { alias, kind, fields: kind === 'form' ? fieldsIn(inner) : [] });
  }
  return [...sources.values()];
}

/** The page with its forms connected, once. `keys` holds the key to write with for each alias. */
export function wireBespokeCapture(html: unknown, keys: Record<string, string>): string {
  if (typeof html !== 'string') return '';
  if (!html || html.includes(BESPOKE_CAPTURE_WIRED_MARKER)) return html;
  // Nothing but plain names and keys reaches the script.
  const pairs = Object.entries(keys ?? {}).filter(
    ([alias, key]) => /^[a-z]\w*$/i.test(alias) && typeof key === 'string' && /^[a-z0-9_-]{10,64}$/.test(key),
  );
  if (!pairs.length) return html;
  const data = pairs.map(([alias]) => `${alias}:{}`).join(',');
  const sources = pairs.map(([alias, key]) => `${alias}:{writeKey:"${key}"}`).join(',');
  const boot = `<script>LXReactiveRuntime.boot({data:{${data}},lxDataSources:{${sources}}});</script>`;
  const block = `\n${boot}\n${CAPTURE_BRIDGE}\n`;
  const end = endOfPage(html);
  return html.slice(0, end) + block + html.slice(end);
}

/** The keys that a page's connected forms write with, by their aliases. */
export function captureKeysOf(html: string): Map<string, string> {
  return new Map(
    Array.from(html.matchAll(/\b(\w+):\{writeKey:"([\w-]+)"\}/g), ([, alias, key]) => [alias!, key!]),
  );
}

/** Where the body ends, or else the page. What a script or a comment says about that doesn't count. */
function endOfPage(html: string): number {
  const tags = new TagReader(html);
  let end = html.length;
  while (tags.next()) {
    if (tags.kind !== 'close') continue;
    if (tags.name === 'body') return tags.start;
    if (tags.name === 'html') end = Math.min(end, tags.start);
  }
  return end;
}

function fieldsIn(form: string): string[] {
  const fields = new Set<string>();
  const tags = form.slice(0, form.lastIndexOf('>') + 1);
  for (const [, tag = ''] of tags.matchAll(/<(?:input|select|textarea)\b((?:"[^"]*"|'[^']*'|[^>"'])*)>/gi)) {
    const name = answerName(quoted(tag, 'name') ?? '');
    if (name) fields.add(name);
  }
  return [...fields];
}

function quoted(tag: string, name: string): string | null {
  const match = new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i').exec(tag);
  return match ? (match[1] ?? match[2] ?? '') : null;
}
