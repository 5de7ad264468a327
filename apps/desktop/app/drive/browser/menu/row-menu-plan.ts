// Which actions an item's menu offers, in which order and folded into which submenus. The same item always gets the
// same menu.

import { isHtmlName } from '#shared/files/drive-path.ts';
import type { DriveItem } from '../../model/drive-item.ts';
import { folderListedAs } from '../../model/page-folder.ts';

export type RowAction =
  | 'restore'
  | 'move'
  | 'open'
  | 'preview'
  | 'ai'
  | 'share'
  | 'publish'
  | 'responses'
  | 'new-page-in'
  | 'new-folder-in'
  | 'upload-in'
  | 'copy'
  | 'xws-copy'
  | 'zip'
  | 'history'
  | 'select'
  | 'info'
  | 'unpub'
  | 'rename'
  | 'star'
  | 'download'
  | 'trash';

export interface ActionGroup {
  group: 'new-in' | 'copy' | 'more';
  actions: RowAction[];
}

export type PlanEntry = RowAction | 'sep' | ActionGroup;

export type Permission =
  'move' | 'write' | 'share' | 'publish' | 'create' | 'rename' | 'delete' | 'unpublish' | 'responses';

export interface RowMenuFacts {
  isFolder: boolean;
  isPage: boolean;
  /** The workspace's home page. */
  isHome: boolean;
  isPublished: boolean;
  inTrash: boolean;
  hasResponses: boolean;
  /** It may go to another workspace. */
  canTransfer: boolean;
  can(permission: Permission): boolean;
}

const STOPPED_BY_LOCK: Permission[] = ['rename', 'delete', 'create', 'move', 'publish'];

/** `isLocked`: a running generation holds the item. */
export function rowMenuFacts(
  item: DriveItem,
  place: { inTrash: boolean; canTransfer: boolean; isLocked: boolean },
): RowMenuFacts {
  const isFolder = item.type === 'folder';
  return {
    isFolder,
    isPage: !isFolder && isHtmlName(item.name),
    isHome: item.isWorkspaceHome,
    isPublished: item.isPublished,
    inTrash: place.inTrash,
    hasResponses: (item.responseCount ?? 0) > 0,
    canTransfer: place.canTransfer && folderListedAs(item) !== null,
    can: (permission) =>
      !(place.isLocked && STOPPED_BY_LOCK.includes(permission)) && item.permissions[permission] !== false,
  };
}

/** What can be done with several items at once needs no plan for each of thousands. */
export function offersAct(facts: RowMenuFacts, act: 'move' | 'rename' | 'trash'): boolean {
  return !facts.inTrash && !facts.isHome && facts.can(act === 'trash' ? 'delete' : act);
}

export function rowMenuPlan(facts: RowMenuFacts): PlanEntry[] {
  if (facts.inTrash) return ['restore'];
  const { isFolder, isPage, isHome, isPublished, hasResponses, can } = facts;
  const hasPages = isFolder || isPage;
  const answers = hasPages && can('responses');
  const when = (holds: boolean, ...actions: RowAction[]): RowAction[] => (holds ? actions : []);

  const groups: PlanEntry[][] = [
    when(offersAct(facts, 'move'), 'move'),
    ['open', ...when(!isFolder, 'preview'), ...when(can('write') && hasPages, 'ai')],
    [
      ...when(can('share'), 'share'),
      ...when(!isPublished && can('publish'), 'publish'),
      ...when(answers && hasResponses, 'responses'),
    ],
    [
      ...when(offersAct(facts, 'rename'), 'rename'),
      'star',
      ...fold('new-in', when(isFolder && can('create'), 'new-page-in', 'new-folder-in', 'upload-in')),
      ...fold('copy', [...when(can('create'), 'copy'), ...when(facts.canTransfer, 'xws-copy')]),
      ...when(!isFolder, 'download'),
      ...fold('more', [
        ...when(isFolder, 'zip'),
        ...when(answers && !hasResponses, 'responses'),
        ...when(isFolder, 'history'),
        'select',
        'info',
        ...when(isPublished && can('unpublish') && !isHome, 'unpub'),
      ]),
    ],
    when(offersAct(facts, 'trash'), 'trash'),
  ];
  return groups
    .filter((group) => group.length > 0)
    .flatMap((group, place): PlanEntry[] => (place > 0 ? ['sep', ...group] : group));
}

/** A fold of one entry stands inline, an empty one adds nothing. */
function fold(group: ActionGroup['group'], actions: RowAction[]): PlanEntry[] {
  return actions.length > 1 ? [{ group, actions }] : actions;
}
