/** Which words can be linked, and where they stand in the page. */
import { CHIP } from '#shared/documents/dom/chips.ts';
import { findPlaces, isDenseScript, type Place } from '#shared/documents/linked/places.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import type { LinkedValuesHost } from './host.ts';

export interface Occurrence extends Place {
  node: Text;
}

/** Whether a selected text may be a value that stands in several places. */
export function isLinkableText(selected: string): boolean {
  const text = selected.trim();
  if (text.length < 2 || text.length > 60 || /[\t\r\n]/.test(text) || !/[\p{L}\p{N}]/u.test(text)) return false;
  if (/\s/.test(text)) return true;
  if (COMMON.has(text.toLowerCase())) return false;
  return text.length >= 3 || /\p{N}/u.test(text) || isDenseScript(text);
}

/** Where the text stands in editable words that are not linked yet, in document order. */
export function plainOccurrences(text: string, host: LinkedValuesHost): Occurrence[] {
  const found: Occurrence[] = [];
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  while (found.length <= MOST && texts.nextNode()) {
    const node = texts.currentNode as Text;
    if (node.length < text.length - 8) continue;
    const places = findPlaces(node.data, text);
    if (!places.length || node.parentElement?.closest(`${CHIP}, ${NOT_WRITTEN}`) || !host.blockOf(node))
      continue;
    found.push(...places.map((place) => ({ ...place, node })));
  }
  return found;
}

/** What is not written by hand, or not as words. */
export const NOT_WRITTEN = `[${OVERLAY_ATTR}], script, style, textarea, [contenteditable="false"]`;

const MOST = 200;

/** Words that stand everywhere and mean nothing by themselves. */
const COMMON = new Set(
  (
    'the and for are but not you all any can had her was one our out has his how its let may new now old see two way who ' +
    'did get him she too use that with have this will your from they been were said each which their what there when ' +
    'about would these other into more some than them then only over also very just most such here ' +
    'der die das und ist von mit den dem des ein eine einer nicht auch auf für sich sind wird als bei nach aus ' +
    'les des une est dans pour par sur pas que qui avec son ses aux plus ' +
    'los las una por con para del que como más pero sus este esta ' +
    'per non che con una gli dei della delle nel sono'
  ).split(' '),
);
