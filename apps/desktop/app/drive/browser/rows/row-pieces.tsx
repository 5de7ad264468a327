// The small pieces that rows, cards and the details panel draw an item from.

import { Check, Database, Folder, Image, Share2, Star } from 'lucide-react';
import { type MouseEvent, type PointerEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { nextTask } from '#shared/values/next-task.ts';
import { UserAvatar } from '../../../core/kit/people/user-avatar.tsx';
import { FOLDER_ENTERED_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { editedAgo, editedAt } from '../../../core/words/dates.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { DriveItem } from '../../model/drive-item.ts';
import { driveItemName } from '../../model/page-names.ts';
import { useHoverPreview } from '../../tree/rules/hover-preview.tsx';
import { takeTurn } from './picture-turns.ts';
import { Dots, WrittenPage } from './row-icons.ts';
import { thumbSrc } from './thumb-src.ts';
import './rows.css';
import type { StatusLine } from './status-line.ts';

/** What the browser hands every row. */
export interface RowContext {
  selection: ReadonlySet<string>;
  selectMode: boolean;
  onToggleSelect(item: DriveItem, range: boolean): void;
  onOpen(item: DriveItem): void;
  t: Translate;
  locale: string;
  /** Set when the host takes files dropped from the desktop. */
  onDropFilesInto?(folderPath: string, dropped: DataTransfer): void;
}

/** A cell of a row in the list. The row has the keyboard for all of them. */
export const CELL = { role: 'gridcell' } as const;

const KIND_ICONS = { image: Image, data: Database };

export function Glyph({ item, size = 30 }: { item: DriveItem; size?: number }): ReactNode {
  if (item.type === 'folder') {
    return <Folder className="dr-folder" size={Math.round(size * 0.72)} strokeWidth={1.6} aria-hidden="true" />;
  }
  const Icon = KIND_ICONS[item.kind as keyof typeof KIND_ICONS] ?? WrittenPage;
  return (
    <span
      className="dr-glyph"
      data-kind={item.kind}
      style={{ width: size, height: size, borderRadius: size * 0.3 }}
    >
      <Icon size={Math.round(size * 0.55)} strokeWidth={1.7} aria-hidden="true" />
      {item.thumbnailUrl && <Picture address={item.thumbnailUrl} />}
    </span>
  );
}

/** A picture that fails to load goes away and uncovers what lies below it. */
export function Picture({ address }: { address: string }): ReactNode {
  const picture = useRef<HTMLImageElement>(null);
  // It ends before the row goes: the browser would keep a picture that loses its address later, and the row with it.
  useLayoutEffect(() => {
    const image = picture.current!;
    image.hidden = false;
    const endTurn = takeTurn(image, () => {
      image.src = thumbSrc(address);
    });
    const fail = (): void => {
      image.hidden = true;
      endTurn();
    };
    image.addEventListener('load', endTurn);
    image.addEventListener('error', fail);
    return () => {
      image.removeEventListener('load', endTurn);
      image.removeEventListener('error', fail);
      endTurn();
      // What is still on its way is given up.
      if (!image.complete) image.removeAttribute('src');
    };
  }, [address]);
  return <img ref={picture} alt="" decoding="async" draggable={false} />;
}

export function StatusMark({ status }: { status: StatusLine }): ReactNode {
  return (
    <span className="dr-status" data-tone={status.tone} title={status.title}>
      {status.parts.map((part) =>
        part.strong ? <strong key={part.text}>{part.text}</strong> : <span key={part.text}>{part.text}</span>,
      )}
    </span>
  );
}

interface StarProps {
  item: DriveItem;
  t: Translate;
  onToggle(): void;
  /** It sits over a page's picture. */
  onPicture?: boolean;
}

export function StarButton({ item, t, onToggle, onPicture }: StarProps): ReactNode {
  const label = t(item.starred ? 'drive.unstar' : 'drive.star');
  return (
    <button
      type="button"
      className="dr-round dr-star"
      data-row-control=""
      data-on-picture={onPicture || undefined}
      aria-pressed={Boolean(item.starred)}
      aria-label={label}
      title={label}
      onClick={apart(onToggle)}
    >
      <Star
        key={String(item.starred)}
        size={16}
        fill={item.starred ? 'currentColor' : 'none'}
        aria-hidden="true"
      />
    </button>
  );
}

export function RowMenuButton(props: {
  label: string;
  t: Translate;
  onMenu(anchor: Element): void;
}): ReactNode {
  const name = props.t('drive.moreActionsFor', { name: props.label });
  return (
    <button
      type="button"
      className="dr-round dr-more"
      data-row-control=""
      aria-haspopup="menu"
      aria-label={name}
      onClick={apart((event) => props.onMenu(event.currentTarget))}
    >
      <Dots size={17} aria-hidden="true" />
    </button>
  );
}

/**
 * Shift takes all items up to this one, a held key or the select mode this one; anything else opens it. After the first click of
 * a double one, something else may lie below the pointer: nobody has chosen that.
 */
export function pressItem(event: MouseEvent, item: DriveItem, row: RowContext): void {
  if (event.shiftKey || event.metaKey || event.ctrlKey || row.selectMode) {
    row.onToggleSelect(item, event.shiftKey);
  } else if (event.detail < 2) {
    // Another place is much to draw. A key opens it at once: the next one may be meant for what is there.
    void nextTask().then(() => row.onOpen(item));
  }
}

/**
 * Whoever presses a folder opens it, most often: what a very large one holds is on its way before they let go. A finger on it may only
 * move the list.
 */
export function readAhead({ button, pointerType }: PointerEvent, item: DriveItem): void {
  if (button !== 0 || pointerType === 'touch' || item.type !== 'folder') return;
  sendWindowEvent(FOLDER_ENTERED_EVENT, item.path);
}

interface SelectableGlyphProps {
  item: DriveItem;
  row: RowContext;
  /** The item's picture stands elsewhere: only the control is drawn. */
  bare?: boolean;
}

/** The item's glyph and, in its corner or in its place, the control that selects it. */
export function SelectableGlyph({ item, row, bare }: SelectableGlyphProps): ReactNode {
  const isSelected = row.selection.has(item.path);
  const peek = useThumbPeek(bare || item.type === 'folder' ? null : item, row.t);
  return (
    <span
      className="dr-slot"
      {...(bare ? null : CELL)}
      {...peek.handlers}
      data-selected={isSelected || undefined}
      data-selecting={row.selectMode || undefined}
    >
      {!isSelected && !bare && <Glyph item={item} />}
      <button
        type="button"
        role="checkbox"
        className="dr-select"
        data-row-control=""
        aria-checked={isSelected}
        aria-label={row.t(isSelected ? 'drive.deselect' : 'drive.selectItem')}
        onClick={apart((event) => row.onToggleSelect(item, event.shiftKey))}
      >
        {isSelected && <SelectedCheck size={22} />}
      </button>
      {peek.node}
    </span>
  );
}

function SelectedCheck({ size = 20 }: { size?: number }): ReactNode {
  return (
    <span className="dr-check" style={{ width: size, height: size }}>
      <Check size={Math.round(size * 0.72)} strokeWidth={3} aria-hidden="true" />
    </span>
  );
}

/** A larger picture of a file, while the mouse rests on its small one. */
function useThumbPeek(item: DriveItem | null, t: Translate) {
  const [node, { showHoverPreview, hideHoverPreview }] = useHoverPreview();
  const onPointerEnter = ({ pointerType, currentTarget }: PointerEvent): void => {
    if (pointerType !== 'mouse' || !item?.thumbnailUrl) return;
    const row = currentTarget.getBoundingClientRect();
    showHoverPreview({
      row,
      thumbnailUrl: item.thumbnailUrl,
      name: driveItemName(item, t),
      isPublicHome: false,
    });
  };
  return {
    node,
    handlers: { onPointerEnter, onPointerLeave: hideHoverPreview, onPointerDown: hideHoverPreview },
  };
}

export function MiniAvatar({ item, size = 22 }: { item: DriveItem; size?: number }): ReactNode {
  const name = item.owner?.name || item.owner?.email;
  if (!name && !item.owner?.avatarUrl) return null;
  return <UserAvatar name={name} avatarUrl={item.owner?.avatarUrl} size={size} decorative />;
}

export function EditedWhen({ ts, locale }: { ts: number; locale: string }): ReactNode {
  const time = new Date(Math.min(ts, Date.now()));
  return (
    <time
      dateTime={Number.isNaN(time.getTime()) ? undefined : time.toISOString()}
      // The tip is written when it is about to show: in long lists it costs more than all else of a row.
      onPointerEnter={(event) => {
        event.currentTarget.title = editedAt(ts, locale);
      }}
    >
      {editedAgo(ts, locale, 'short')}
    </time>
  );
}

interface WhoAndWhenProps {
  item: DriveItem;
  locale: string;
  inline?: boolean;
  showWho?: boolean;
}

export function WhoAndWhen({ item, locale, inline, showWho = true }: WhoAndWhenProps): ReactNode {
  const who = showWho ? handleOf(item) : '';
  if (!who && !item.updatedAt) return null;
  return (
    <span
      className="dr-who"
      data-inline={inline || undefined}
      data-both={Boolean(who && item.updatedAt) || undefined}
    >
      {who && <MiniAvatar item={item} size={15} />}
      {who && <span className="dr-handle">{who}</span>}
      {who && item.updatedAt && <span className="dr-dot"> · </span>}
      {item.updatedAt && <EditedWhen ts={item.updatedAt} locale={locale} />}
    </span>
  );
}

/** `inGrid`: it stands between the rows of a list. */
export function SectionLabel({
  label,
  count,
  inGrid,
}: {
  label: string;
  count: number;
  inGrid?: boolean;
}): ReactNode {
  return (
    <div className="dr-section" data-drive-section="" role={inGrid ? 'row' : undefined}>
      {inGrid ? (
        <span {...CELL} className="dr-cell">
          {label}
        </span>
      ) : (
        label
      )}
      {count > 0 && <span aria-hidden="true">{count}</span>}
    </div>
  );
}

export function SharedFrom({ item, t }: { item: DriveItem; t: Translate }): ReactNode {
  const { sharedByName: name, externalWorkspace: workspace } = item;
  if (item.source !== 'shared' || !(name || workspace)) return null;
  const key = name && workspace ? 'drive.sharedByIn' : name ? 'drive.sharedBy' : 'drive.sharedFromWorkspace';
  const text = t(key, { name, workspace });
  return (
    <span className="dr-shared" title={text}>
      <Share2 size={12} aria-hidden="true" />
      {name && <UserAvatar name={name} avatarUrl={item.sharedByAvatarUrl} size={14} decorative />}
      <span>{text}</span>
    </span>
  );
}

/** The first word of a name, or what stands before the "@" of an address. */
function handleOf(item: DriveItem): string {
  const name = item.owner?.name?.trim() || item.owner?.email?.trim() || '';
  return name.split(/[\s@]/)[0] ?? '';
}

/** A control's click never reaches its row. */
function apart(
  act: (event: MouseEvent<HTMLButtonElement>) => void,
): (event: MouseEvent<HTMLButtonElement>) => void {
  return (event) => {
    event.stopPropagation();
    act(event);
  };
}
