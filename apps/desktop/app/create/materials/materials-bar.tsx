// What is given to Vyr along with a request: files and links that she draws facts from. In a workspace they are uploaded at
// once and can be used again; in hold mode they wait here for the request that they belong to.
import { Paperclip, X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { GroundingMaterial } from '#shared/service/materials.ts';
import { chooseFiles } from '../../core/host/choose-files.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { showConfirmOverlay } from '../../core/kit/notices/notices.ts';
import { createStore, useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { estimateGroundingFit } from './grounding-fit.ts';
import { dropHeld, getHeldItems, holdFiles, holdLinks, subscribeHeld } from './held.ts';
import { fileGlyph, statusPill } from './material-look.ts';
import { parseUrlList } from './materials.ts';
import { noteFiles, noteLinks } from './note-attached.ts';
import { type MaterialWatch, type WatchedMaterial, watchMaterials } from './watch-materials.ts';
import './materials.css';

export interface MaterialsBarProps {
  /** For a bar with one line: a button for files, and what was chosen. */
  variant?: 'compact';
  /**
   * A bar without a workspace behaves this way too, whatever is set here.
   */
  holdMode?: boolean;
  wsSlug?: string;
  /** Where pages that are added by a link belong. */
  folderPath?: string;
  /**
   * The owner keeps the selection; the bar only reports the whole new list and shows what it is
   * given back.
   */
  selectedIds?: readonly string[];
  onSelectedIdsChange?(ids: readonly string[]): void;
  /** The workspace's other materials aren't offered. */
  showOnlySelected?: boolean;
  /** Where the chips of what is chosen stand; without it, beside the button. */
  chipsSlot?: HTMLElement | null;
  triggerClassName?: string;
  /** The request that they are attached to makes something new. */
  isForCreate?: boolean;
  onPickStart?(): void;
}

/** A material, or what is held for one. */
interface Row extends Pick<GroundingMaterial, 'id' | 'originalFileName' | 'mimeType' | 'status'> {
  mayDelete: boolean;
}

/**
 * What the bar needs to know of where materials live. Held items and workspace materials each fill
 * it in their own way, and Bar draws either without knowing which. Without `remove` no delete
 * buttons appear, and without `reload` opening the card fetches nothing.
 */
interface Source {
  rows: readonly Row[];
  chosen: readonly Row[];
  /** "2 of 3", when not all that is chosen fits into one request. */
  fit?: { used: number; total: number };
  addFiles(files: readonly File[]): void;
  addLinks(urls: readonly string[]): void;
  toggle(id: string): void;
  remove?(id: string): Promise<void>;
  reload?(): void;
}

/**
 * The key mounts a new component for another workspace, so no watch or selection ref is carried
 * over from the last one.
 */
export function MaterialsBar(props: MaterialsBarProps): ReactNode {
  if (props.holdMode || !props.wsSlug) return <HeldMaterials {...props} />;
  return <WorkspaceMaterials key={props.wsSlug} {...props} wsSlug={props.wsSlug} />;
}

/**
 * Tells held items from materials in one list of chips; toggling looks at this prefix to decide
 * where an id belongs.
 */
const HELD_ID = 'held-';
/**
 * Has the shape of a store for useStore. The writers do nothing, as changes go through the
 * functions of held.ts.
 */
const HELD = { subscribe: subscribeHeld, get: getHeldItems, set() {}, update() {} };

function HeldMaterials(props: MaterialsBarProps): ReactNode {
  const held = useHeld();
  return <Bar {...props} source={{ rows: [], ...held, addFiles: holdFiles, addLinks: holdLinks }} />;
}

/** It goes along with the next request, whichever bar that is typed in. */
function useHeld(): Pick<Source, 'chosen' | 'toggle'> {
  const held = useStore(HELD);
  // An id is a position and holds only for this render: once "held-0" is dropped, the former
  // "held-1" takes its id. Items count as ready so that their chips can be dropped, and a link
  // passes as text/html to get the sign of a page unless its ending says otherwise.
  const chosen = held.map((item, index) => ({
    id: HELD_ID + index,
    originalFileName: item.name,
    status: 'READY',
    mayDelete: false,
    mimeType: item.kind === 'file' ? item.file.type : 'text/html',
  })) satisfies Row[];
  // "held-2" gives index 2 in the very array that the ids were made from. That matters, because
  // dropHeld without an item empties the whole store.
  return { chosen, toggle: (id) => dropHeld(held[Number(id.slice(HELD_ID.length))]) };
}

/**
 * Stands in until the watch exists. One shared store keeps useStore on the same subscription from
 * render to render.
 */
const NOTHING = createStore<readonly WatchedMaterial[]>([]);

function WorkspaceMaterials(props: MaterialsBarProps & { wsSlug: string }): ReactNode {
  const { wsSlug, folderPath, selectedIds = [], onSelectedIdsChange, showOnlySelected, isForCreate } = props;
  // The watch calls back long after the render that started it, so it reads the selection from
  // this ref and not from an old closure.
  const latest = useRef(selectedIds);
  latest.current = selectedIds;
  const choose = useRef((_ids: readonly string[]) => {});
  // The ref is moved on at once, before the owner renders again. Two uploads that finish together
  // thus give [a] and then [a, b]; without this the second would replace the first.
  choose.current = (ids) => {
    latest.current = ids;
    onSelectedIdsChange?.(ids);
  };
  const [watch, setWatch] = useState<MaterialWatch | null>(null);
  // Each workspace and folder gets its own watch, closed when either changes or the bar goes. The
  // callbacks go through refs, so a new selection doesn't restart it.
  useEffect(() => {
    const started = watchMaterials({ wsSlug, folderPath }, (id) => choose.current([...latest.current, id]));
    setWatch(started);
    void started.reload();
    return started.close;
  }, [wsSlug, folderPath]);
  const materials = useStore(watch?.materials ?? NOTHING);
  const fit = useMemo(() => estimateGroundingFit(selectedIds, materials), [selectedIds, materials]);

  const held = useHeld();
  // Materials that the person may not use appear neither as rows nor as chips.
  const all = materials
    .filter(({ permissions }) => permissions.use)
    .map((one) => ({ ...one, mayDelete: one.permissions.delete }));
  // Held items come first among the chips, then materials that are followed or selected. Hiding
  // the other materials empties the rows alone. The fit is passed on only when something is left
  // out, as with 2 used of 3.
  const source: Source = {
    rows: showOnlySelected ? [] : all,
    chosen: [...held.chosen, ...all.filter(({ id, isFollowed }) => isFollowed || selectedIds.includes(id))],
    fit: fit.used < fit.total ? fit : undefined,
    addFiles(files) {
      // Noted here only for a request that makes something new; in hold mode holdFiles does its
      // own noting.
      if (isForCreate) noteFiles(files);
      watch?.addFiles(files);
    },
    addLinks(urls) {
      if (isForCreate) noteLinks(urls);
      watch?.addLinks(urls);
    },
    // A held item can only be dropped, while a material goes in or out of the selection.
    toggle(id) {
      if (id.startsWith(HELD_ID)) held.toggle(id);
      else
        choose.current(
          selectedIds.includes(id) ? selectedIds.filter((one) => one !== id) : [...selectedIds, id],
        );
    },
    async remove(id) {
      // Taken out of the selection before the service is asked, so no request can name the
      // material while it is being deleted. The selection isn't put back if that fails.
      choose.current(latest.current.filter((one) => one !== id));
      await watch?.remove(id);
    },
    reload: () => void watch?.reload(),
  };
  return <Bar {...props} source={source} />;
}

function Bar({
  source,
  variant,
  chipsSlot,
  triggerClassName = '',
  onPickStart,
}: MaterialsBarProps & { source: Source }): ReactNode {
  const { t } = useTranslation();
  const cardId = useId();
  const card = useRef<HTMLDivElement>(null);
  // The compact bar has no card, so the ref may be null here.
  const pick = async () => {
    onPickStart?.();
    card.current?.hidePopover();
    source.addFiles(await chooseFiles({ multiple: true }));
  };
  /** It goes away for everyone in the workspace. The card lies over every dialog, and makes room for the question. */
  const remove = async ({ id, originalFileName: name }: Row) => {
    card.current?.hidePopover();
    const isSure = await showConfirmOverlay(t('materials.deleteBody'), {
      title: t('fileOps.deleteForEveryoneTitle', { name }),
      confirmLabel: t('fileOps.deleteForEveryone'),
      danger: true,
    });
    if (isSure) await source.remove?.(id);
    // Reached after a refusal too. Opening fires the card's toggle event, which reloads the rows.
    card.current?.showPopover();
  };
  const chips = source.chosen.length > 0 && (
    <span className="mt-chips">
      {source.chosen.map((row) => (
        <ChosenChip key={row.id} row={row} onDrop={() => source.toggle(row.id)} />
      ))}
      {source.fit && <small>{t('materials.fit', { ...source.fit })}</small>}
    </span>
  );
  // Compact leaves out the card altogether: the button opens the file chooser directly, and there
  // is no field for links.
  const isCompact = variant === 'compact';
  return (
    // A press in here is none on the field around it.
    <span className={`mt-bar ${triggerClassName}`.trim()} onClick={(event) => event.stopPropagation()}>
      <IconButton
        className="mt-open"
        label={t(isCompact ? 'materials.attachFiles' : 'materials.attach')}
        testId="materials-open"
        {...(isCompact ? { onClick: () => void pick() } : { popoverTarget: cardId })}
      >
        <Paperclip size={isCompact ? 16 : 18} aria-hidden="true" />
      </IconButton>
      {chipsSlot ? createPortal(chips, chipsSlot) : chips}
      {!isCompact && (
        <div
          ref={card}
          id={cardId}
          popover="auto"
          className="mt-card"
          role="dialog"
          aria-label={t('materials.attach')}
          onToggle={({ newState }) => newState === 'open' && source.reload?.()}
        >
          <Button look="outline" testId="materials-files" onClick={() => void pick()}>
            {t('materials.chooseFiles')}
          </Button>
          <LinkField onAdd={source.addLinks} />
          {source.rows.length > 0 && <MaterialRows {...source} onRemove={source.remove && remove} />}
        </div>
      )}
    </span>
  );
}

/**
 * Only a ready material has a button to leave it out; until then its place is taken by the word
 * for its status.
 */
function ChosenChip({ row, onDrop }: { row: Row; onDrop(): void }): ReactNode {
  const { t } = useTranslation();
  const { originalFileName: name, status } = row;
  return (
    <span className="mt-chip" data-testid="material-chip" title={name}>
      <span aria-hidden="true">{fileGlyph(row)}</span>
      <span className="mt-name">{name}</span>
      {status === 'READY' ? (
        <button type="button" aria-label={t('materials.leaveOut', { name })} onClick={onDrop}>
          <X size={13} aria-hidden="true" />
        </button>
      ) : (
        <small>{statusPill(status, t).label}</small>
      )}
    </span>
  );
}

function LinkField({ onAdd }: { onAdd(urls: readonly string[]): void }): ReactNode {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  const urls = parseUrlList(text);
  const add = () => {
    // Enter gets here even while the button is disabled, so the empty case is checked again.
    if (!urls.length) return;
    onAdd(urls);
    setText('');
  };
  return (
    <div className="mt-links">
      <input
        type="text"
        inputMode="url"
        value={text}
        placeholder={t('materials.links')}
        aria-label={t('materials.links')}
        onChange={(event) => setText(event.target.value)}
        onKeyDown={(event) => {
          // While a word is being composed with an input method, Enter confirms that word and must
          // not add the link.
          if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
          // Keeps Enter from submitting a form around the field.
          event.preventDefault();
          add();
        }}
      />
      <Button look="primary" disabled={!urls.length} onClick={add}>
        {t('materials.addLinks')}
      </Button>
    </div>
  );
}

/**
 * The boxes keep no state of their own: a tick follows from `chosen`, so it changes once the owner
 * has taken the new selection. Deleting needs both the right to this row and a handler.
 */
function MaterialRows({ rows, chosen, toggle, onRemove }: Source & { onRemove?(row: Row): void }): ReactNode {
  const { t } = useTranslation();
  return (
    <ul className="mt-rows" aria-label={t('materials.inWorkspace')}>
      {rows.map((row) => {
        const { id, originalFileName: name, status } = row;
        const { label, tint } = statusPill(status, t);
        return (
          <li key={id}>
            <label>
              <input
                type="checkbox"
                disabled={status !== 'READY'}
                checked={chosen.some((one) => one.id === id)}
                onChange={() => toggle(id)}
              />
              <span aria-hidden="true">{fileGlyph(row)}</span>
              <span className="mt-name">{name}</span>
              {status !== 'READY' && (
                <small className="mt-pill" data-tint={tint}>
                  {label}
                </small>
              )}
            </label>
            {row.mayDelete && onRemove && (
              <IconButton label={t('materials.delete', { name })} onClick={() => onRemove(row)}>
                <X size={14} aria-hidden="true" />
              </IconButton>
            )}
          </li>
        );
      })}
    </ul>
  );
}
