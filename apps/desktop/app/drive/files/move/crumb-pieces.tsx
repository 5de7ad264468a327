// The small controls beside an open file's name: move it, rename it, see its history, and where a shared one comes from.
import { FolderInput, History, Pencil, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { IconButton } from '../../../core/kit/controls/button.tsx';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { CrumbRoot } from './crumb-root.ts';
import './move.css';

interface FileButtonProps {
  label: string;
  onClick(): void;
}

export function MoveFileButton({ label, onClick }: FileButtonProps): ReactNode {
  return (
    <IconButton label={label} className="mv-round" testId="move-file" onClick={onClick}>
      <FolderInput size={17} aria-hidden="true" />
    </IconButton>
  );
}

export function RenameFileButton({ label, onClick }: FileButtonProps): ReactNode {
  return (
    <IconButton label={label} className="mv-round" testId="rename-file" onClick={onClick}>
      <Pencil size={16} aria-hidden="true" />
    </IconButton>
  );
}

export function HistoryFileButton({ label, onClick }: FileButtonProps): ReactNode {
  return (
    <IconButton label={label} className="mv-round" testId="file-history" onClick={onClick}>
      <History size={16} aria-hidden="true" />
    </IconButton>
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
