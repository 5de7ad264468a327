// Runs what may give the open page's workspace another address. What was typed is saved first, and nothing is written
// meanwhile: a save on the way would go to the old address.
import { livePage } from '../live-page.ts';
import { flushPendingSave } from './flush-save.ts';
import { holdWrites, writesEnded } from './write-page.ts';

/** `change` tells of the new address before it settles, so that the page's next save goes there. */
export async function whileMoving<T>(change: () => Promise<T>): Promise<T> {
  const page = livePage();
  if (!page) return change();
  await flushPendingSave();
  const release = holdWrites(page);
  try {
    await writesEnded(page.filePath);
    return await change();
  } finally {
    release(true);
  }
}
