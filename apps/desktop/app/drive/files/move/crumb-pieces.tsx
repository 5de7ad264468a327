// The small controls beside an open file's name: move it, rename it, see its history, and where a shared one comes from.
import { Ellipsis, FolderInput, History, Pencil, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useDriveMenu } from '../../../core/kit/menus/drive-menu.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import { FOLDS_ATTR } from '../../../editor/menus/bar-items.ts';
import type { CrumbRoot } from './crumb-root.ts';
import './move.css';

export interface FileAction {
  id: keyof typeof FILE_ICONS;
  label: string;
  onSelect(): void;
}

export const FILE_ICONS = { 'rename-file': Pencil, 'move-file': FolderInput, 'file-history': History };

/** A button for each. A phone has room for one: there they stand in a menu. */
export function FileButtons({ actions }: { actions: readonly FileAction[] }): ReactNode {
  const { t } = useTranslation();
  const menu = useDriveMenu();
  if (actions.length === 0) return null;
  const rows = actions.map((action) => {
    const Icon = FILE_ICONS[action.id];
    return { ...action, icon: <Icon size={17} aria-hidden="true" /> };
  });
  return (
    <>
      {rows.map(({ id, label, icon, onSelect }) => (
        <IconButton
          key={id}
          label={label}
          className="mv-round mv-wide"
          testId={id}
          onClick={onSelect}
          {...{ [FOLDS_ATTR]: '' }}
        >
          {icon}
        </IconButton>
      ))}
      <IconButton
        label={t('tree.more')}
        className="mv-round mv-narrow"
        testId="file-more"
        aria-haspopup="menu"
        aria-expanded={menu.isOpen}
        onClick={({ currentTarget }) => menu.openAt(rows, { el: currentTarget }, t('tree.more'))}
      >
        <Ellipsis size={17} aria-hidden="true" />
      </IconButton>
      {menu.node}
    </>
  );
}

/** Says of a shared root who owns it and what the person may do there. */
export function SharedCrumbChip({ root }: { root: CrumbRoot }): ReactNode {
  const { t } = useTranslation();
  if (!root.shared) return null;
  const chip = t('crumb.sharedChip');
  const may = root.role === 'VIEWER' ? 'crumb.sharedCanView' : 'crumb.sharedCanEdit';
  const lines = [root.ownerName && t('drive.sharedBy', { name: root.ownerName }), root.role && t(may)];
  const more = lines.filter(Boolean).join(' · ') || chip;
  return (
    <span className="mv-shared" role="note" title={more} aria-label={more}>
      <Users size={13} aria-hidden="true" />
      {chip}
    </span>
  );
}
