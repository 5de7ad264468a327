// What people are told that they may do with an item. A right that isn't named counts as given.
import type { ItemPermissions } from '#shared/files/tree-node.ts';
import type { Role } from '../workspaces/sample-workspaces.ts';

const READING: ItemPermissions = {
  read: true,
  write: false,
  create: false,
  move: false,
  rename: false,
  delete: false,
  publish: false,
  unpublish: false,
  share: false,
  'element-edit': false,
};

/** Only a workspace's own people move, delete, share and publish things. `mayReadAnswers`: those to the forms there. */
export function permissionsBy(role: Role, mayReadAnswers: boolean): ItemPermissions {
  const rights = { ...READING, responses: mayReadAnswers };
  return role === 'VIEWER' ? rights : { ...rights, write: true, create: true, 'element-edit': true };
}
