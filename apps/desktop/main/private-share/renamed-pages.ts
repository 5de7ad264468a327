// A page that somebody has given another name is still the same page: it has the same elements.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';

/** Of pages that are gone, the new names of those that somebody has only renamed, and perhaps written on. */
export function renamedPages(
  gone: readonly string[],
  before: ReadonlyMap<string, Uint8Array>,
  now: ReadonlyMap<string, Uint8Array>,
): Map<string, string> {
  const added = [...now].filter(([path]) => isHtmlName(path) && !before.has(path));
  const names = new Map<string, string>();
  for (const path of added.length ? gone.filter(isHtmlName) : []) {
    const bytes = before.get(path);
    if (!bytes) continue;
    const ids = elementIdsIn(bytes);
    const isSame = (next: Uint8Array) =>
      Buffer.compare(next, bytes) === 0 || elementIdsIn(next).intersection(ids).size * 2 > ids.size;
    const next = added.find(([, one]) => isSame(one));
    if (next) names.set(path, next[0]);
  }
  return names;
}

const ELEMENT_IDS = new RegExp(`\\s(?:${ELEMENT_ID_ATTRS.join('|')})="([^"]+)"`, 'g');

/** No other page has them. */
function elementIdsIn(page: Uint8Array): Set<string> {
  const found = new TextDecoder().decode(page).matchAll(ELEMENT_IDS);
  return new Set(found.map(([, id]) => id!));
}
