// Brings two changed versions of a page together: what the person wrote here, and what another program wrote into
// the file. The changes of both stand in the result, or there is no result: nothing is dropped to make them fit.
import { mergePieces, type Otherwise } from './merge-pieces.ts';
import { withoutMovedTwice } from './moved-twice.ts';
import { withWordsOfOne } from './words-of-one.ts';

/** All three as the page copy writes them. Null when both sides changed the same words, unless `otherwise` tells what is to stand then. */
export function mergePages(
  base: string,
  mine: string,
  theirs: string,
  otherwise: Otherwise = 'null',
): string | null {
  if (mine === theirs || base === theirs) return mine;
  if (base === mine) return theirs;
  const mergeApart = (withParted: boolean) => {
    const apart = withWordsOfOne({ base, mine, theirs }, withParted);
    return apart && mergePages(apart.base, apart.mine, apart.theirs, otherwise);
  };
  const merged = mergeApart(false) ?? mergeChanged(base, mine, theirs, 'null') ?? mergeApart(true);
  // Words of theirs stand in for others only where nothing else brings both together.
  const both = merged ?? (otherwise === 'null' ? null : mergeChanged(base, mine, theirs, otherwise));
  const mergeWithin = (old: string, here: string, there: string) => mergePages(old, here, there, otherwise);
  return both && withoutMovedTwice(both, { base, mine, theirs }, mergeWithin);
}

function mergeChanged(base: string, mine: string, theirs: string, otherwise: Otherwise): string | null {
  const mergeWith = (other: string) => mergePieces({ base, mine, theirs: other }, otherwise);
  return mergeSheets && hasTables(mine)
    ? mergeSheets(base, mine, theirs, mergeWith, otherwise !== 'null')
    : mergeWith(theirs);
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
