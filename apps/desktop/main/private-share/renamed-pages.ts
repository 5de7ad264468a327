// A page that somebody has given another name is still the same page: it has elements that no other page of its folder has. One that
// another program has made gets their ids only where it is opened: until then, its words tell it.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { ELEMENT_ID_ATTRS } from '#shared/page/element-id.ts';
import { markupText } from '../teammate-agent/search/reading/markup-text.ts';

/** Of pages that are gone, the new names of those that somebody has only renamed, and perhaps written on. */
export function renamedPages(
  gone: readonly string[],
  before: ReadonlyMap<string, Uint8Array>,
  now: ReadonlyMap<string, Uint8Array>,
): Map<string, string> {
  const names = new Map<string, string>();
  const left = new Map([...before].filter(([path]) => isHtmlName(path) && gone.includes(path)));
  const added = new Map([...now].filter(([path]) => isHtmlName(path) && !before.has(path)));
  const name = (path: string, next: string) => {
    names.set(path, next);
    left.delete(path);
    added.delete(next);
  };
  for (const [path, bytes] of left) {
    const [next] = [...added].find(([, one]) => Buffer.compare(one, bytes) === 0) ?? [];
    if (next !== undefined) name(path, next);
  }
  // Copies of a page have its ids: then only what stands in its elements tells them apart.
  for (const marksIn of [idsIn, saidIn, wordsIn]) {
    const asked = [...left].filter(([, bytes]) => marksIn !== wordsIn || !idsIn(bytes).size);
    if (!asked.length || !added.size) continue;
    const pages = [...before].filter(([path]) => isHtmlName(path));
    const standing = pagesByMark(pages.map(([path, bytes]) => [path, marksIn(bytes)]));
    const came = pagesByMark([...added].map(([path, bytes]) => [path, marksIn(bytes)]));
    for (const [path, bytes] of asked) {
      const own = [...marksIn(bytes)].filter((mark) => standing.get(mark)!.length === 1);
      const counts = new Map<string, number>();
      for (const next of own.flatMap((mark) => came.get(mark) ?? []))
        if (added.has(next)) counts.set(next, (counts.get(next) ?? 0) + 1);
      const [next] = [...counts].find(([, count]) => count * 2 > own.length) ?? [];
      if (next !== undefined) name(path, next);
    }
  }
  return names;
}

/** The pages in whose places others stand now, that have nothing of them. */
export function replacedPages(
  before: ReadonlyMap<string, Uint8Array>,
  now: ReadonlyMap<string, Uint8Array>,
): string[] {
  return [...before].flatMap(([path, bytes]) => {
    const next = isHtmlName(path) && now.get(path);
    return next && isOtherPage(bytes, next) ? path : [];
  });
}

/** Nothing is left of the one in the other. */
export function isOtherPage(one: Uint8Array, other: Uint8Array): boolean {
  const ids = idsIn(other);
  return ids.size > 0 && idsIn(one).size > 0 && idsIn(one).isDisjointFrom(ids);
}

function pagesByMark(pages: readonly [path: string, marks: ReadonlySet<string>][]): Map<string, string[]> {
  const found = new Map<string, string[]>();
  for (const [path, marks] of pages) {
    for (const mark of marks) {
      const known = found.get(mark);
      if (known) known.push(path);
      else found.set(mark, [path]);
    }
  }
  return found;
}

const ID = `\\s(?:${ELEMENT_ID_ATTRS.join('|')})="([^"]+)"`;

function idsIn(page: Uint8Array): Set<string> {
  return new Set(elementsIn(page).map(([id]) => id));
}

function saidIn(page: Uint8Array): Set<string> {
  return new Set(elementsIn(page).map(([id, text]) => `${id} ${text.trim()}`));
}

/** Each word, and each with the next one: pages on the same subject have many words in common, and few sentences. */
function wordsIn(page: Uint8Array): Set<string> {
  const words = markupText(new TextDecoder().decode(page)).text.match(/[\p{L}\p{N}]+/gu) ?? [];
  return new Set(words.flatMap((word, at) => (at ? [word, `${words[at - 1]} ${word}`] : [word])));
}

/** Each with the text that it begins with. Nothing is read twice: somebody else has written the page, and may have left its tags open. */
function elementsIn(page: Uint8Array): [id: string, text: string][] {
  const html = new TextDecoder().decode(page);
  const ids = new RegExp(ID, 'g');
  const elements: [id: string, text: string][] = [];
  for (let found = ids.exec(html); found; found = ids.exec(html)) {
    const begin = html.indexOf('>', ids.lastIndex) + 1;
    if (!begin) break;
    const next = html.indexOf('<', begin);
    const end = next < 0 ? html.length : next;
    elements.push([found[1]!, html.slice(begin, end)]);
    ids.lastIndex = end;
  }
  return elements;
}
