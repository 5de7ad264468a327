// Brings two changed versions of a page together: what the person wrote here, and what another program wrote into
// the file. The changes of both stand in the result, or there is no result: nothing is dropped to make them fit.
import { ID_IN_TAG } from '#shared/page/mend-blocks.ts';
import type { Texts } from './both.ts';
import { differingBlocks } from './differing-blocks.ts';
import { mergePieces, type Otherwise } from './merge-pieces.ts';
import { withMovesOfBoth } from './moves-of-both.ts';
import { withTagsOfBoth } from './tags-of-both.ts';

/** All three as the page copy writes them. Null when both sides changed the same words, unless `otherwise` tells what is to stand then. */
export function mergePages(
  base: string,
  mine: string,
  theirs: string,
  otherwise: Otherwise = 'null',
): string | null {
  if (mine === theirs || base === theirs) return mine;
  if (base === mine) return theirs;
  return mergeVersions([base, mine, theirs], (texts) => {
    const merged = mergePieces(texts, 'null');
    // Words of theirs stand in for others only where nothing else brings both together.
    return merged === null && otherwise !== 'null' ? mergePieces(texts, otherwise) : merged;
  });
}

/** The same with another way to merge the words: all else is where both have it by then. Whoever has it at hand brings what tables need. */
export function mergeVersions(
  texts: Texts,
  mergeWords: (texts: Texts) => string | null,
  mergeTables = mergeSheets,
): string | null {
  // Where all three have the same elements in the same order, only words and attributes differ.
  const [from, tail] = differingBlocks(texts);
  const [order, ...orders] = texts.map((text) =>
    text
      .slice(from, text.length - tail)
      .match(ID_IN_TAG)
      ?.join(''),
  );
  if (orders.every((one) => one === order)) return mergeWords(withTagsOfBoth(texts));
  return mergeTables && hasTables(texts[1])
    ? mergeTables(texts, mergeWords)
    : mergeWords(withMovesOfBoth(texts));
}

/** To be called with a page that may be merged: most have no tables, and open without what only these need. Null when all is there. */
export function loadSheetMerging(page: string): Promise<void> | null {
  return mergeSheets || !hasTables(page) ? null : load();
}

function hasTables(page: string): boolean {
  return page.includes('<table');
}

async function load(): Promise<void> {
  try {
    ({ mergeSheets } = await import('./merge-sheets.ts'));
  } catch {
    // Without a connection, cells are merged like other words.
  }
}

let mergeSheets: typeof import('./merge-sheets.ts').mergeSheets | null = null;
