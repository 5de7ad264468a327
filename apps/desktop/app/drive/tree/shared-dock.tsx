// At the foot of the column: what others share with the person. A folder is read when it is opened.
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { AccessibleFolder } from '../model/accessible-folders.ts';
import { toEpochMs } from '../model/folder-entry.ts';
import { useSliced } from '../model/in-slices.ts';
import { friendlyShareLabel } from '../model/page-names.ts';
import { type TreeEntry, type TreeRow, type TreeView, treeRows } from './rules/tree-rows.ts';
import { TreeList, type TreeListProps } from './tree-list.tsx';

interface SharedDockProps extends Pick<TreeListProps, 'currentPath' | 'dragOverPath' | 'onDragOver' | 'host'> {
  shares: readonly AccessibleFolder[];
  /** What the shared folders hold, as far as they were read. */
  sharedTrees: ReadonlyMap<string, readonly TreeNode[]>;
  view: TreeView;
}

export function SharedDock({ shares, sharedTrees, view, ...list }: SharedDockProps): ReactNode {
  const { t } = useTranslation();
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  // A share whose folder hasn't been read yet has no tree in the map, and becomes an entry without
  // children.
  const entries = useMemo(
    () => shares.map((share) => sharedEntry(share, friendlyShareLabel(share, t), sharedTrees.get(share.path))),
    [shares, sharedTrees, t],
  );
  // The callback stays the same function until the entries, the open folders or the view change,
  // so a mere redraw doesn't hand over new work. Until there is a first result, the list is empty.
  const { value: rows = [] } = useSliced(
    useCallback(() => treeRows(entries, '', expanded, view), [entries, expanded, view]),
  );
  // `isExpanded` is the state before the click. At depth 0 stands a shared folder itself, whose
  // opening and closing both reach the host. Further down only opening does, as closing needs
  // nothing read.
  const toggle = ({ path, depth, entry, isExpanded }: TreeRow): void => {
    setExpanded(toggled(expanded, path));
    if (depth > 0) {
      if (!isExpanded) list.host.onFolderExpand?.(path);
    } else if (isExpanded) list.host.onCollapseSharedFolder?.(path);
    else list.host.onOpenSharedFolder?.(path, entry.label ?? entry.name);
  };
  return (
    <section className="ft-dock">
      <h2 className="ft-heading">{t('tree.sharedDock')}</h2>
      <div className="ft-scroll">
        <TreeList
          {...list}
          label={t('tree.sharedDock')}
          rows={rows}
          simplified={view.simplified}
          isShared
          onToggle={toggle}
        />
      </div>
    </section>
  );
}

/**
 * Answers a new set and leaves the given one alone, because React takes the same object for no
 * change. `delete` says whether the path was there: {a, b} with b becomes {a}, and with b again
 * {a, b}.
 */
export function toggled(paths: ReadonlySet<string>, path: string): ReadonlySet<string> {
  const after = new Set(paths);
  if (!after.delete(path)) after.add(path);
  return after;
}

/**
 * The label stands in for the name as well. The tree is copied, since it is given as read-only,
 * and a role of null becomes undefined.
 */
function sharedEntry(share: AccessibleFolder, label: string, tree: readonly TreeNode[] = []): TreeEntry {
  const { path, permissions, owner, visibility, memberCount } = share;
  return {
    path,
    label,
    permissions,
    owner,
    visibility,
    memberCount,
    name: label,
    type: share.resourceKind,
    children: [...tree],
    createdAt: toEpochMs(share.createdAt),
    updatedAt: toEpochMs(share.updatedAt),
    effectiveRole: share.effectiveRole ?? undefined,
  };
}
