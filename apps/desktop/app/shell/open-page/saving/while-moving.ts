// Runs what may give the open page's workspace another address. What was typed is saved first, and nothing is written
// meanwhile: a save on the way would go to the old address.
import { holdTexts } from '../../../drive/viewer/text/open-texts.ts';
import { type LivePage, livePage, pagesLeft } from '../live-page.ts';
import { type FlushOptions, flushPendingSave } from './flush-save.ts';
import { holdWrites, writesEnded } from './write-page.ts';

/** `change` tells of the new address before it settles, so that the page's next save goes there. */
export async function whileMoving<T>(change: () => Promise<T>): Promise<T> {
  const release = await holdSaving(() => [livePage(), ...pagesLeft()].filter((page) => page !== null), {
    all: true,
  });
  try {
    return await change();
  } finally {
    release(true);
  }
}

/**
 * Saves these pages and the texts beside them, and saves them no more until the function that it answers is told whether they still have files.
 * A save on the way would bring a file back at its old place.
 */
export async function holdSaving(
  pages: () => readonly LivePage[],
  which: Pick<FlushOptions, 'of' | 'all'>,
): Promise<(hasFiles: boolean) => void> {
  const [letTextsGoOn] = await Promise.all([holdTexts(which.of), flushPendingSave(which)]);
  const held = pages();
  const releases = held.map(holdWrites);
  await Promise.all(held.map(({ filePath }) => writesEnded(filePath)));
  return (hasFiles) => {
    for (const release of releases) release(hasFiles);
    letTextsGoOn();
  };
}
