// The shared folders while they are being read, with how many files there are by now.
import { Folder } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import { formatNumber } from '../../../../core/words/figures.ts';
import type { Translate } from '../../../../core/words/translate.ts';
import { Tick } from '../../pictures/halfway.tsx';
import { useTickingMany } from './use-ticking-many.ts';

type CountedFolder = Pick<FolderRule, 'path' | 'name' | 'indexed' | 'total' | 'indexing'>;

/**
 * Limits the rows only; the total below still counts the folders that have no row.
 */
const MOST_ROWS = 6;

export function DoneFolders({
  folders,
  locale,
  t,
}: {
  folders: readonly CountedFolder[];
  locale: string;
  t: Translate;
}): ReactNode {
  // One count for each folder, in the same order, so a row finds its own by its index.
  const counts = useTickingMany(folders.map(({ indexed }) => indexed));
  // Adds up the numbers as they are shown at this moment, not the targets, so the total climbs
  // together with the rows. Two folders on their way to 40 and 60 that stand at 10 and 15 give 25.
  const total = counts.reduce((sum, count) => sum + count, 0);
  return (
    <>
      <ul className="tmo-rows">
        {folders.slice(0, MOST_ROWS).map((folder, at) => (
          <FolderCount key={folder.path} folder={folder} count={counts[at] ?? 0} locale={locale} t={t} />
        ))}
      </ul>
      <p className="tmo-total" role="status">
        {t('tmo.done.total', { n: said(total, locale) })}
      </p>
    </>
  );
}

export interface FolderCountProps {
  folder: CountedFolder;
  /** As it is shown now. */
  count: number;
  locale: string;
  t: Translate;
}

export function FolderCount({ folder, count, locale, t }: FolderCountProps): ReactNode {
  const { name, indexed, indexing } = folder;
  // Chosen by the real figure and not by the ticking `count`, so the wording doesn't change while
  // the number climbs: a finished folder with one file has the singular from the start.
  const key = indexing ? 'tmo.done.reading' : indexed === 1 ? 'tmo.done.readyOne' : 'tmo.done.ready';
  return (
    <li className="tmo-count">
      <Folder size={20} aria-hidden="true" />
      <span className="tmo-row-text">
        <bdi>{name}</bdi>
        <small>{t(key, { n: said(count, locale) })}</small>
        <span className="tmo-bar" aria-hidden="true">
          <span style={{ inlineSize: `${shareRead(folder) * 100}%` }} />
        </span>
      </span>
      {!indexing && <Tick />}
    </li>
  );
}

/** Something is to be seen of it from the first moment. */
function shareRead({ indexed, total, indexing }: CountedFolder): number {
  // 30 of 120 files give 0.25, a quarter of the bar. More files than the total would give over 1,
  // so the share is capped there.
  if (total > 0) return Math.min(1, indexed / total);
  // Without a total there is nothing to divide by: a folder being read shows 8% of the bar, a
  // finished one, such as an empty folder, the full bar.
  return indexing ? 0.08 : 1;
}

/**
 * If the formatting throws, the plain digits are shown, so that a number can't break the drawing
 * of the whole step.
 */
function said(count: number, locale: string): string {
  try {
    return formatNumber(count, locale);
  } catch {
    return String(count);
  }
}
