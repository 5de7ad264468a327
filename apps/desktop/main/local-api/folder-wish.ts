// Whoever sends the files of a folder one by one names it with each: people may give it another name in the middle of it.
import { isInside } from '#shared/files/drive-path.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { LocalHttpError } from './answers.ts';

/** The folder that a new file is for, if its sender names one around it. */
export function wishedFolder(store: LocalStore, rel: string, within: unknown): string | undefined {
  const folder = typeof within === 'string' ? store.relOf(within) : '';
  return isInside(rel, folder) ? folder : undefined;
}

/** For what would make that folder anew, where it is gone. */
export async function refuseWithoutFolder(store: LocalStore, rel: string, within: unknown): Promise<void> {
  const around = wishedFolder(store, rel, within);
  if (around && !(await store.exists(around))) throw new LocalHttpError(404, 'Folder not found');
}
