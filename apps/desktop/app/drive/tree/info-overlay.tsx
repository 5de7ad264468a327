// What is known of a folder or a file: where it is, whose it is, and who sees it.
import type { ReactNode } from 'react';
import { parentOf, segmentsOf } from '#shared/files/drive-path.ts';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { formatDateTime } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { roleLabel } from '../browser/drive-details-facts.ts';
import { type Person, toEpochMs } from '../model/folder-entry.ts';
import type { TreeRow } from './rules/tree-rows.ts';

export interface InfoRequest {
  kind: 'folder' | 'file';
  name: string;
  path: string;
  owner: Person | null;
  createdAt: number | null;
  updatedAt: number | null;
  effectiveRole: string | null;
  /** Of folders. */
  visibility?: string | null;
  memberCount?: number | null;
}

/**
 * A folder that is shown as its only page has both an entry and a file. It then counts as a file
 * and takes the time of the last change from the page, while path, owner, creation time and role
 * remain the folder's. The name comes from the caller, as a row may show something other than
 * entry.name.
 */
export function infoOf({ entry, path, file }: TreeRow, name: string): InfoRequest {
  return {
    kind: file ? 'file' : 'folder',
    name,
    path,
    owner: (entry.owner as Person | undefined) ?? null,
    createdAt: toEpochMs(entry.createdAt) ?? null,
    updatedAt: toEpochMs((file?.node ?? entry).updatedAt) ?? null,
    effectiveRole: entry.effectiveRole ?? null,
    ...(!file && { visibility: entry.visibility ?? null, memberCount: entry.memberCount ?? null }),
  };
}

export function InfoOverlay({ about, onClose }: { about: InfoRequest; onClose(): void }): ReactNode {
  const { t, locale } = useTranslation();
  const { owner, createdAt, updatedAt, effectiveRole, visibility, memberCount } = about;
  // Each key is also the translation key of its label, and the order here is the order on screen.
  // Falsy values are filtered out below: for ws/a/b/c.md the place reads "a / b", while for an
  // item right at the workspace's root it is empty and gets no line. A member count of 0 is text
  // by then and is shown; a time of 0 is not.
  const facts = {
    'drive.where': segmentsOf(parentOf(about.path)).slice(1).join(' / '),
    'drive.owner': owner?.name || owner?.email,
    'drive.edited': updatedAt && formatDateTime(updatedAt, locale),
    'drive.sortCreated': createdAt && formatDateTime(createdAt, locale),
    'drive.yourRole': effectiveRole && roleLabel(effectiveRole, t),
    'drive.seenBy': visibility && t(visibility === 'PUBLIC' ? 'tree.info.public' : 'tree.info.private'),
    'tree.info.members': memberCount?.toLocaleString(locale),
  };
  return (
    <QuietDialog
      title={about.name}
      subtitle={t(`tree.info.${about.kind}`)}
      onClose={onClose}
      width={400}
      testId="tree-info"
    >
      <dl className="ft-facts">
        {Object.entries(facts)
          .filter(([, value]) => value)
          .map(([label, value]) => (
            <div key={label}>
              <dt>{t(label)}</dt>
              <dd>{value}</dd>
            </div>
          ))}
      </dl>
    </QuietDialog>
  );
}
