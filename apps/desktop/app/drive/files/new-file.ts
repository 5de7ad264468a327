// Makes a file under a free name, and knows what an untitled one is called.

import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import { leafOf } from '#shared/files/drive-path.ts';
import { ApiError, apiCall } from '../../core/service/api-client.ts';
import type { Translate } from '../../core/words/translate.ts';

export interface NamedFile {
  success: boolean;
  path?: string;
  name?: string;
  /** The wanted name, when it was taken and had to change. */
  renamedFrom?: string;
  error?: string;
}

/** "paren": a taken name gets a number in parentheses. `after` is the page that the new one repeats: it stays whose that is. */
export async function createNamedFile(
  folderPath: string,
  fileName: string,
  { after, ...options }: { uniqueStyle?: 'paren' | 'plain'; content?: string; after?: string } = {},
): Promise<NamedFile> {
  const route = after ? `/files?${new URLSearchParams({ [ASKING_PAGE_PARAM]: after })}` : '/files';
  const wish = { folderPath, fileName, ensureUnique: true, uniqueStyle: 'paren', content: '', ...options };
  try {
    const { filePath } = await apiCall<{ filePath: string }>('POST', route, wish);
    const name = leafOf(filePath);
    return { success: true, path: filePath, name, ...(name === fileName ? {} : { renamedFrom: fileName }) };
  } catch (error) {
    return { success: false, error: error instanceof ApiError ? error.message : String(error) };
  }
}

/** The name of a new file that nobody has named yet: a "deck", or any kind of document. */
export function untitledLabel(t: Translate, kind: string): string {
  return t(`untitled.${kind === 'deck' || kind === 'sheet' ? kind : 'document'}`);
}

/**
 * Calls `make` with the place of a new page, and settles as that does. At the top of a workspace the page gets a folder to itself,
 * which goes again when the page can't be made.
 */
export type PlacePage = <Made>(
  target: string,
  name: string,
  make: (folder: string, fileName: string) => Promise<Made>,
) => Promise<Made>;
