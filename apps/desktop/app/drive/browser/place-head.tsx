// What is shown, in words: the way to the folder, its name and how much it holds; the same for every destination.

import type { ReactNode } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import { MarkedText, markSlot } from '../../core/kit/figures/marked-text.tsx';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import type { DriveItem } from '../model/drive-item.ts';
import { type SharedFolderRecord, sharedBreadcrumbFor } from '../model/shared-listings.ts';
import { TrailLink } from './browser-controls.tsx';

export interface ShownPlace {
  /** "shared", "trash", "recent", "starred" or "published"; anything else is a folder. */
  dest: string;
  /** Empty, or the workspace's slug, is its root. */
  folderPath?: string | null;
  workspaceName: string;
}

const OWN_PLACES = ['shared', 'trash', 'recent', 'starred', 'published'];

/** Destinations that are no folder. */
export function isOwnPlace(dest: string): boolean {
  return OWN_PLACES.includes(dest);
}

/** The folder shown; the workspace itself by its own name. */
export function placeName({ folderPath, workspaceName }: ShownPlace): string {
  const segments = segmentsOf(folderPath ?? '');
  return segments.length > 1 ? segments.at(-1)! : workspaceName;
}

interface PlaceHeadProps extends ShownPlace {
  shares?: readonly SharedFolderRecord[];
  items: readonly DriveItem[];
  /** The empty path is the destination itself. */
  onOpenFolder(path: string): void;
  onDropPaths(paths: string[], folder: string): void;
}

export function PlaceHead({ items, onOpenFolder, onDropPaths, ...place }: PlaceHeadProps): ReactNode {
  const { t } = useTranslation();
  const { dest, folderPath } = place;
  const above = dest === 'shared' && folderPath ? wayToShared(place, t) : wayTo(place);
  const title = isOwnPlace(dest) && !folderPath ? t(`drive.dest.${dest}`) : placeName(place);
  return (
    <div className="db-place">
      {above.length > 0 && (
        <nav className="db-trail">
          {above.map(({ name, path }) => (
            <TrailLink
              key={path}
              label={name}
              onClick={() => onOpenFolder(path)}
              onDropPaths={path ? (paths) => onDropPaths(paths, path) : undefined}
            />
          ))}
        </nav>
      )}
      <h1 title={title}>{title}</h1>
      <SummaryText {...countsOf(items)} t={t} />
    </div>
  );
}

interface Step {
  name: string;
  path: string;
}

function wayTo({ dest, folderPath, workspaceName }: ShownPlace): Step[] {
  const segments = isOwnPlace(dest) ? [] : segmentsOf(folderPath ?? '');
  return segments.slice(0, -1).map((name, depth) => ({
    name: depth === 0 ? workspaceName : name,
    path: segments.slice(0, depth + 1).join('/'),
  }));
}

/** What lies above a shared folder is nobody's business here. */
function wayToShared(
  { folderPath, shares = [] }: Pick<PlaceHeadProps, 'folderPath' | 'shares'>,
  t: Translate,
): Step[] {
  const way = sharedBreadcrumbFor({ sharedRoots: shares }, folderPath);
  return [{ name: t('drive.dest.shared'), path: '' }, ...way.slice(0, -1)];
}

interface SummaryTextProps {
  folders: number;
  pages: number;
  t: Translate;
}

/** "2 folders · 5 pages", the figures emphasised. */
export function SummaryText({ folders, pages, t }: SummaryTextProps): ReactNode {
  const { locale } = useTranslation();
  const pieces = [
    { count: folders, key: folders === 1 ? 'drive.oneFolder' : 'drive.nFolders' },
    { count: pages, key: pages === 1 ? 'drive.onePage' : 'drive.nPages' },
  ].filter(({ count }) => count > 0);
  return (
    <p className="db-summary">
      {pieces.map(({ count, key }, place) => (
        <span key={key}>
          {place > 0 && ' · '}
          <MarkedText text={t(key, { count: markSlot('n') })} values={{ n: formatNumber(count, locale) }} />
        </span>
      ))}
    </p>
  );
}

function countsOf(items: readonly DriveItem[]): { folders: number; pages: number } {
  const folders = items.filter((item) => item.type === 'folder').length;
  return { folders, pages: items.length - folders };
}
