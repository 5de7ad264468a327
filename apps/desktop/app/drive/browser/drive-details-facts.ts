// What the details panel says in words and figures.

import { byteSize, SHORT_SIZE } from '#shared/files/byte-size.ts';
import { toBcp47 } from '../../core/words/locales.ts';
import type { Translate } from '../../core/words/translate.ts';
import { detectLocale } from '../../core/words/translate.ts';
import type { DriveTreeInput } from '../model/listings.ts';
import { folderPlaces } from '../model/page-folder.ts';
import { unreadIn } from '../model/unread-folders.ts';
import { visibleChildren } from '../model/visible-files.ts';

export interface WorkspaceFigures {
  files: number;
  folders: number;
  published: number;
  bytes: number;
}

/** What the person may do with an item; whoever is neither reader nor writer has it as their own. */
export function roleLabel(role: unknown, t: Translate): string {
  const name = String(role).toUpperCase();
  if (name === 'VIEWER') return t('tree.roleCanView');
  return t(name === 'EDITOR' ? 'tree.roleCanEdit' : 'shareDialog.roleOwner');
}

/** "1.5 KB", "10 KB", "500 B". The count must be known. */
export function bytes(count: number): string {
  return byteSize(count, SHORT_SIZE, toBcp47(detectLocale()));
}

/** Null as long as nobody knows what some of its folders hold. */
export function workspaceFigures(input: DriveTreeInput): WorkspaceFigures | null {
  if (input.folders.some(({ isUnread, tree, path }) => isUnread || unreadIn(tree, path).length > 0))
    return null;
  const figures = { files: 0, folders: folderPlaces(input).length, published: 0, bytes: 0 };
  const count = (nodes: DriveTreeInput['rootFiles'] | undefined): void => {
    for (const node of visibleChildren(nodes, false)) {
      if (node.type === 'folder') {
        count(node.children);
        continue;
      }
      figures.files++;
      figures.bytes += node.size ?? 0;
      if (node.publishStatus?.startsWith('PUBLISHED')) figures.published++;
    }
  };
  count(input.rootFiles);
  for (const folder of input.folders) if (!folder.name.startsWith('.')) count(folder.tree);
  return figures;
}
