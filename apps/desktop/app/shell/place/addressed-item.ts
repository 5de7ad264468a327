// An address can name a folder as it names a page. Only the workspace knows which of the two an item is.
import { isHtmlName } from '#shared/files/drive-path.ts';
import { fileKind } from '#shared/files/file-kind.ts';
import { placesNow } from '../files/moved-meanwhile.ts';

/** What lies at a drive path: a folder, or the page to open there. A folder that is there for one page is that page. */
export type Addressed = { kind: 'file' | 'folder'; path: string };

export async function addressedItem(path: string): Promise<Addressed> {
  // Who names a folder like a picture or a table finds it in the drive.
  if (isHtmlName(path) || fileKind(path) !== 'other') return { kind: 'file', path };
  const answer = await window.veskarune.importFolder(path).catch(() => null);
  const now = answer?.success ? undefined : (await placesNow([path]))[path];
  if (now) return addressedItem(now);
  if (!answer?.success || !answer.tree) return { kind: 'file', path };
  const { onlyPageIn } = await import('../../drive/model/page-folder.ts');
  const page = onlyPageIn(answer.tree);
  return page ? { kind: 'file', path: `${path}/${page.name}` } : { kind: 'folder', path };
}
