// What this computer lets the person do with an item. A file is saved by putting a new one in its place, so its folder
// has a say too, and its own protection counts although the system wouldn't ask for it.
import { accessSync, constants, type Stats, statSync } from 'node:fs';
import type { ItemPermissions, TreeNode } from '#shared/files/tree-node.ts';

export type ItemRights = Required<Pick<TreeNode, 'permissions' | 'effectiveRole'>>;

/** `isFolderOpen`: whether items may be made, moved and deleted in the folder that holds it. */
export function rightsTo(path: string, facts: Stats, isFolderOpen: boolean): ItemRights {
  const isOpen = !isProtected(path, facts);
  const write = isOpen && (facts.isDirectory() || isFolderOpen);
  const permissions: ItemPermissions = {
    read: true,
    write,
    create: write,
    move: isFolderOpen,
    delete: isFolderOpen,
    'element-edit': write,
  };
  return { permissions, effectiveRole: write ? 'OWNER' : 'VIEWER' };
}

/** May anything in this folder be made, moved or deleted? */
export function isOpenFolder(path: string): boolean {
  try {
    return (statSync(path).mode & 0o222) !== 0 && mayWrite(path);
  } catch {
    return false;
  }
}

/** Most files are the person's own and say themselves that they may be written; only the others need a second look. */
export function isProtected(path: string, { mode, uid }: Stats): boolean {
  if ((mode & 0o222) === 0) return true;
  return !((mode & 0o200) !== 0 && uid === ownId) && !mayWrite(path);
}

const ownId = process.getuid?.() ?? 0;

function mayWrite(path: string): boolean {
  try {
    accessSync(path, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}
