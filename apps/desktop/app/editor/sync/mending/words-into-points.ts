// Somebody makes a list of paragraphs while another writes at the start of the first: these words stand in the list, in front of its points.
import type * as Y from 'yjs';
import { outsideScripts } from '#shared/page/outside-scripts.ts';
import type { TextSplice } from '#shared/text/text-merge.ts';
import type { PageMemory } from '../page-memory.ts';
import { splice, textNow } from '../shared-text.ts';
import { FORMATTING } from './homeless-words.ts';

/** Puts them into the point behind them. Whoever has written them does so. */
export function putIntoPoints(memory: PageMemory, shared: Y.Text): void {
  const text = textNow(shared);
  const isOwn = (at: number) => memory.hasWritten(shared, at);
  splice(shared, outsideScripts(text, wordsIntoPoints(text, isOwn)));
}

function wordsIntoPoints(text: string, isOwn: (at: number) => boolean): TextSplice[] {
  return Array.from(text.matchAll(BEFORE_POINT))
    .filter(({ 1: list, 2: words, index }) => {
      const tags = words!.match(/<[^<>]*>?/g) ?? [];
      return tags.every((tag) => FORMATTING.test(tag)) && isOwn(index + list!.length);
    })
    .flatMap(({ 1: list, 2: words, 3: point, index }) => {
      const start = index + list!.length;
      return [
        { index: start, deleteCount: words!.length, insert: '' },
        { index: start + words!.length + point!.length, deleteCount: 0, insert: words! },
      ];
    })
    .reverse();
}

const BEFORE_POINT = /(<[ou]l\b[^<>]*>\s*)([^<\s](?:(?!<\/?(?:li|ol|ul)\b).)*)(<li\b[^<>]*>)/gis;
