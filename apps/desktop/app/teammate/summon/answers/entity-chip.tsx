// A folder, file, person, device or team that is named in a line. Where it can be opened, it is a button.
import { File, Folder, Laptop, type LucideIcon, User, Users } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '../../../core/words/provider.tsx';
import { chipLabelKey } from './chip-label.ts';
import './entity-chip.css';

export interface EntityChipProps {
  kind: 'folder' | 'file' | 'person' | 'device' | 'team';
  label: string;
  /** Its whole name, where the label is a shortened one. */
  name?: string;
  /** "xs" stands inside small print. */
  size?: 'xs' | 's';
  /** Pressing it opens the thing, or shows it where it lies. */
  canReveal?: boolean;
  /** "results": pressing a folder searches in it instead. */
  how?: 'results';
  onOpen?(): void;
  testId?: string;
}

const ICONS: Readonly<Record<EntityChipProps['kind'], LucideIcon>> = {
  folder: Folder,
  file: File,
  person: User,
  device: Laptop,
  team: Users,
};

export function EntityChip({
  kind,
  label,
  name = label,
  size = 's',
  canReveal,
  how,
  onOpen,
  testId,
}: EntityChipProps): ReactNode {
  const { t } = useTranslation();
  const Icon = ICONS[kind];
  const shown = (
    <>
      <Icon size={size === 'xs' ? 12 : 14} aria-hidden="true" />
      <bdi>{label}</bdi>
    </>
  );
  const look = { className: 'sm-chip', 'data-size': size, 'data-kind': kind, 'data-testid': testId };
  if (!onOpen || !(canReveal || how)) {
    return (
      <span {...look} title={name}>
        {shown}
      </span>
    );
  }
  return (
    <button
      type="button"
      {...look}
      aria-label={t(chipLabelKey(kind, how), { name })}
      title={name}
      onClick={(event) => {
        // A row around it would be chosen.
        event.preventDefault();
        event.stopPropagation();
        onOpen();
      }}
      onKeyDown={(event) => event.stopPropagation()}
    >
      {shown}
    </button>
  );
}
