// The panel beside the drive's listing. It describes the item in view, says how many are selected, or describes the
// workspace.

import { ExternalLink, Globe, Star, X } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { segmentsOf } from '#shared/files/drive-path.ts';
import { LiveNumber } from '../../core/kit/figures/live-number.tsx';
import { editedAgo, editedAt } from '../../core/words/dates.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import type { Translate } from '../../core/words/translate.ts';
import type { DriveItem } from '../model/drive-item.ts';
import type { DriveTreeInput } from '../model/listings.ts';
import { driveItemName } from '../model/page-names.ts';
import { bytes, roleLabel, workspaceFigures } from './drive-details-facts.ts';
import { Glyph, MiniAvatar, Picture, StatusMark } from './rows/row-pieces.tsx';
import { statusLine } from './rows/status-line.ts';
import './drive-details.css';

export interface DriveDetailsProps {
  /**
   * Null, with no more than one item selected, makes the panel describe the workspace.
   */
  item: DriveItem | null;
  multiCount: number;
  wsName: string;
  /** What the workspace's figures are counted from. */
  tree: DriveTreeInput;
  onClose(): void;
  /**
   * This and the other optional handlers decide which buttons appear: without a handler its button
   * is not drawn. The drive leaves them all out in the trash.
   */
  onOpen?(item: DriveItem): void;
  onStar?(item: DriveItem): void;
  /** Opens the item's published page. */
  onViewLive?(item: DriveItem): void;
  /** Shows how a published item is published, and publishes it again. */
  onPublishAgain?(item: DriveItem): void;
}

export function DriveDetails(props: DriveDetailsProps): ReactNode {
  const { item, multiCount, wsName, onClose } = props;
  const { t, locale } = useTranslation();
  // A selection of several wins over the item. A count of 3 shows the number even if an item is
  // given; a count of 1 with an item describes that item; a count of 0 with null describes the
  // workspace.
  const isMany = multiCount > 1;
  const isWorkspace = !isMany && !item;
  const title = isMany
    ? t('drive.selectedCount', { count: String(multiCount) })
    : item
      ? t('drive.detailsPanel')
      : wsName;
  return (
    <aside className="dd" aria-label={t('drive.detailsPanel')}>
      <header className="dd-head">
        <h2 title={isWorkspace ? wsName : undefined}>{title}</h2>
        <button
          type="button"
          className="dd-close"
          aria-label={t('common.cancel')}
          title={t('common.cancel')}
          onClick={onClose}
        >
          <X size={17} aria-hidden="true" />
        </button>
      </header>
      {isMany ? (
        <MultiBody count={multiCount} t={t} />
      ) : item ? (
        <ItemBody {...props} item={item} t={t} locale={locale} />
      ) : (
        <WorkspaceBody {...props} t={t} locale={locale} />
      )}
    </aside>
  );
}

/**
 * The key makes React replace the number's element when the count changes, for example from 2 to
 * 3, instead of changing its text in place.
 */
function MultiBody({ count, t }: { count: number; t: Translate }): ReactNode {
  return (
    <div className="dd-many">
      <strong key={count}>{count}</strong>
      <p>{t('drive.multiSelectedHint')}</p>
    </div>
  );
}

type BodyProps = DriveDetailsProps & { t: Translate; locale: string };

/**
 * Facts that are unknown are left out, not shown as blanks. The item is required here, unlike in
 * the panel's props, because the caller has already ruled out null.
 */
function ItemBody({ item, wsName, t, locale, ...host }: BodyProps & { item: DriveItem }): ReactNode {
  const { onOpen, onStar, onViewLive, onPublishAgain } = host;
  const status = statusLine(item, t);
  // The first segment is dropped because wsName stands for it. A parent path with the segments ws,
  // Trips and Rome reads as the workspace's name, then Trips / Rome.
  const around = segmentsOf(item.parentPath).slice(1);
  // An empty name falls through to the address as well, and with neither the owner's line is
  // omitted.
  const owner = item.owner?.name || item.owner?.email;
  // Compared with undefined, so a time of 0 would still be shown. When it is missing the result is
  // false, which React renders as nothing.
  const time = (key: string, at: number | undefined): ReactNode =>
    at !== undefined && <Fact k={t(key)} value={editedAgo(at, locale)} tip={editedAt(at, locale)} />;
  // The glyph gets a copy of the item without its thumbnail, and the thumbnail follows as a
  // picture of its own in the same box. Below, a missing publish permission counts as allowed and
  // only an explicit false hides the button. A size or child count of 0 is still stated, since
  // only undefined leaves it out.
  return (
    <>
      <div className="dd-picture">
        <Glyph item={{ ...item, thumbnailUrl: null }} size={56} />
        {item.thumbnailUrl && <Picture address={item.thumbnailUrl} />}
      </div>
      <h3 className="dd-name">{driveItemName(item, t)}</h3>
      {status && <StatusMark status={status} />}
      <div className="dd-actions">
        {onOpen && (
          <Action primary onClick={() => onOpen(item)}>
            {t('drive.open')}
          </Action>
        )}
        {onStar && (
          <Action
            icon={<Star size={15} fill={item.starred ? 'currentColor' : 'none'} aria-hidden="true" />}
            onClick={() => onStar(item)}
          >
            {t(item.starred ? 'drive.unstar' : 'drive.star')}
          </Action>
        )}
        {onViewLive && item.isPublished && (
          <Action icon={<ExternalLink size={15} aria-hidden="true" />} onClick={() => onViewLive(item)}>
            {t('drive.viewLive')}
          </Action>
        )}
        {onPublishAgain && item.isPublished && item.permissions.publish !== false && (
          <Action icon={<Globe size={15} aria-hidden="true" />} onClick={() => onPublishAgain(item)}>
            {t(item.dirty ? 'drive.publishAgain' : 'drive.publishing')}
          </Action>
        )}
      </div>
      <dl className="dd-facts">
        <Fact k={t('drive.where')} value={[wsName, ...around].join(' / ')} />
        {owner && (
          <Fact
            k={t('drive.owner')}
            value={
              <>
                <MiniAvatar item={item} size={18} /> {owner}
              </>
            }
            tip={item.owner?.email ?? undefined}
          />
        )}
        {time('drive.edited', item.updatedAt)}
        {time('drive.sortCreated', item.createdAt)}
        {item.type === 'folder' && item.childCount !== undefined && (
          <Fact k={t('drive.holds')} value={item.childCount.toLocaleString(locale)} />
        )}
        {item.size !== undefined && (
          <Fact k={t('drive.size')} value={bytes(item.size)} tip={`${item.size.toLocaleString(locale)} B`} />
        )}
        {item.effectiveRole && <Fact k={t('drive.yourRole')} value={roleLabel(item.effectiveRole, t)} />}
        {(item.isPrivate || item.isShared) && <Fact k={t('drive.seenBy')} value={t(seenBy(item))} />}
      </dl>
    </>
  );
}

/**
 * Called only when at least one flag is set, so an item that is not shared is a private one and
 * seen by its owner alone. Both flags together mean some people; shared without private means
 * others.
 */
function seenBy({ isPrivate, isShared }: DriveItem): string {
  if (!isShared) return 'drive.seenByYou';
  return isPrivate ? 'drive.seenBySome' : 'drive.seenByOthers';
}

function WorkspaceBody({ tree, t }: BodyProps): ReactNode {
  // Counting walks through the whole tree, so it is repeated only when the tree object changes.
  // Null means some folder's contents are still unknown; the body then stays empty, because
  // partial sums would pass for totals.
  const figures = useMemo(() => workspaceFigures(tree), [tree]);
  if (!figures) return null;
  return (
    <div className="dd-stats">
      <Stat k={t('drive.dest.files')} value={figures.files} />
      <Stat k={t('drive.sectionFolders')} value={figures.folders} />
      {figures.published > 0 && <Stat k={t('drive.dest.published')} value={figures.published} live />}
      <Stat k={t('drive.size')} value={bytes(figures.bytes)} />
    </div>
  );
}

/**
 * Without a tip the title is undefined and React writes no such attribute.
 */
function Fact({ k, value, tip }: { k: string; value: ReactNode; tip?: string }): ReactNode {
  return (
    <div className="dd-fact">
      <dt>{k}</dt>
      <dd title={tip}>{value}</dd>
    </div>
  );
}

/**
 * The value may be a number or text already formatted, as the size is; live only adds the mark
 * before the label.
 */
function Stat({ k, value, live }: { k: string; value: number | string; live?: boolean }): ReactNode {
  return (
    <div className="dd-stat">
      <span>
        {live && <span className="dd-live" />}
        {k}
      </span>
      <LiveNumber value={value} />
    </div>
  );
}

interface ActionProps {
  children: ReactNode;
  onClick(): void;
  icon?: ReactNode;
  primary?: boolean;
}

/**
 * The primary flag turns into undefined when it is off, because React would write a false data
 * attribute out as "false", and a style rule that tests for its presence would still match.
 */
function Action({ children, onClick, icon, primary }: ActionProps): ReactNode {
  return (
    <button type="button" className="dd-action" data-primary={primary || undefined} onClick={onClick}>
      {icon}
      {children}
    </button>
  );
}
