// What a page's markers are bound to, as far as its text tells.
import { type Document, elementsIn, textOf } from '../source/page-tree.ts';

export interface DeadBinding {
  tag: string;
  id: string;
  attr: string;
  value: string;
  /** "expression" when the value is one instead of a path; with any other, nothing defines it. */
  reason: string;
}

const RUN_TYPES = new Set(['text/javascript', 'application/javascript', 'module', 'text/ecmascript']);
const MOST_SCANNED = 20_000;

/** All that the page runs: its scripts, then its handlers. */
export function scriptCorpus(page: Document): string {
  const scripts = elementsIn(page, 'script').filter(
    ({ attribs }) => attribs.type === undefined || RUN_TYPES.has(attribs.type.toLowerCase()),
  );
  const handlers = elementsIn(page, '*').flatMap(({ attribs }) =>
    Object.entries(attribs).flatMap(([name, value]) => (/^on/i.test(name) ? value : [])),
  );
  return [...scripts.map(textOf), ...handlers].map((text) => `\n${text}`).join('');
}

/** The names of the data sources that the page's boot declares. */
export function sourceAliases(script: string): Set<string> {
  const aliases = new Set<string>();
  const key = /lxDataSources\s*:/.exec(script);
  const open = key ? script.indexOf('{', key.index + key[0].length) : -1;
  if (open === -1) return aliases;
  const block = script.slice(open, open + MOST_SCANNED);
  const name = /(["'`]?)([A-Za-z_$][\w$]*)\1\s*:/y;
  let depth = 0;
  for (let at = 0; at < block.length; at++) {
    if (block[at] === '{') depth++;
    if (block[at] === '}' && --depth === 0) break;
    if (depth !== 1 || !/[\s{,]/.test(block[at]!)) continue;
    name.lastIndex = at + 1;
    const found = name.exec(block);
    if (!found) continue;
    aliases.add(found[2]!);
    at = name.lastIndex - 1;
  }
  return aliases;
}

export function describeDeadBinding({ tag, id, attr, value, reason }: DeadBinding): string {
  const element = id ? `<${tag} id="${id.slice(0, 40)}">` : `<${tag}>`;
  const written = `${attr}="${value.length > 60 ? `${value.slice(0, 60)}…` : value}" on ${element}`;
  if (reason === 'expression')
    return `${written} is an expression, but the runtime reads only a model PATH — it is undefined for every model, so this element is hidden for good`;
  return `${written} binds a value nothing on this page defines (no boot data, marker or script sets it) — it stays undefined, so this element is hidden for good`;
}
