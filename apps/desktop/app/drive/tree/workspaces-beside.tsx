// Below the person's own folders: their other workspaces. One is read when it is unfolded. Pages open from here; whatever
// changes a workspace is done in it.
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import type { ItemPermissions } from '#shared/files/tree-node.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { WorkspaceSummary } from '../../core/workspace/active-workspace.ts';
import { shownWorkspaceName } from '../../core/workspace/workspace-name.ts';
import type { WorkspaceFolders } from '../model/folders-cache.ts';
import { useSliced } from '../model/in-slices.ts';
import { type TreeRow, type TreeView, topEntries, treeRows } from './rules/tree-rows.ts';
import { toggled } from './shared-dock.tsx';
import { TreeList, type TreeListProps } from './tree-list.tsx';

export interface OtherWorkspaces {
  workspaces: readonly Pick<WorkspaceSummary, 'id' | 'slug' | 'name'>[];
  /** The ids of those that are unfolded. */
  unfolded: ReadonlySet<string>;
  /** What they hold, by their ids, as far as it was read. */
  trees: ReadonlyMap<string, WorkspaceFolders>;
  /** Those that could not be read. */
  unread: ReadonlySet<string>;
  onUnfold(id: string, isUnfolded: boolean): void;
  /** The person wants to go to a workspace, or to a folder in one. */
  onGo(path: string): void;
}

interface WorkspacesBesideProps
  extends OtherWorkspaces,
    Pick<TreeListProps, 'currentPath' | 'dragOverPath' | 'onDragOver' | 'host'> {
  view: TreeView;
}

const ONLY_READ: Partial<ItemPermissions> = {
  write: false,
  create: false,
  move: false,
  rename: false,
  delete: false,
  share: false,
  publish: false,
  unpublish: false,
};

export function WorkspacesBeside(props: WorkspacesBesideProps): ReactNode {
  const { workspaces, unfolded, trees, unread, onUnfold, onGo, view, ...list } = props;
  const { t } = useTranslation();
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  const entries = useMemo(
    () =>
      workspaces.map(({ id, slug, name }) => {
        const { folders = [], workspaceRootFiles = [] } = trees.get(id) ?? {};
        const children = topEntries(folders, workspaceRootFiles);
        return { name, label: shownWorkspaceName(name, t), path: slug, type: 'folder' as const, children };
      }),
    [workspaces, trees, t],
  );
  const open = useMemo(
    () => new Set([...expanded, ...workspaces.flatMap(({ id, slug }) => (unfolded.has(id) ? slug : []))]),
    [expanded, unfolded, workspaces],
  );
  const { value } = useSliced(useCallback(() => treeRows(entries, '', open, view), [entries, open, view]));
  const rows = useMemo(() => value?.map((row) => ({ ...row, permissions: ONLY_READ })) ?? [], [value]);
  const toggle = ({ path, depth, isExpanded }: TreeRow): void => {
    const workspace = depth === 0 && workspaces.find(({ slug }) => slug === path);
    if (workspace) onUnfold(workspace.id, !isExpanded);
    else setExpanded(toggled(expanded, path));
  };
  return (
    <section className="ft-beside">
      <h2 className="ft-heading">{t('tree.otherWorkspaces')}</h2>
      <TreeList
        {...list}
        host={{ ...list.host, onShowFolder: (path, isAskedFor) => isAskedFor && onGo(path) }}
        label={t('tree.otherWorkspaces')}
        rows={rows}
        simplified={view.simplified}
        isShared
        onToggle={toggle}
      />
      {workspaces.some(({ id }) => unfolded.has(id) && unread.has(id)) && (
        <p className="ft-note">{t('tree.unread')}</p>
      )}
    </section>
  );
}
