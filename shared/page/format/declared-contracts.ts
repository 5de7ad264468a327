// Which visual contracts a page's text declares.
import { VISUAL_CONTRACT_ATTR } from './visual-contracts.ts';

/** Their ids in lower case. Asked again about the same text, it answers the same set. */
export function visualContractsIn(html: string): ReadonlySet<string> {
  if (html !== last.html) last = { html, ids: declaredIn(html) };
  return last.ids;
}

let last: { html: string; ids: ReadonlySet<string> } = { html: '', ids: new Set() };

const VALUE_WITHIN = 80;

function declaredIn(html: string): Set<string> {
  const ids = new Set<string>();
  for (
    let at = html.indexOf(VISUAL_CONTRACT_ATTR);
    at !== -1;
    at = html.indexOf(VISUAL_CONTRACT_ATTR, at + 1)
  ) {
    const from = at + VISUAL_CONTRACT_ATTR.length;
    const id = /^\s*=\s*(["'])\s*([^"'<>]+?)\s*\1/.exec(html.slice(from, from + VALUE_WITHIN))?.[2];
    if (id) ids.add(id.toLowerCase());
  }
  return ids;
}
