// One of the person's explainers is chosen for the open page, or they say what a new one should explain.

import { Film, Play, Sparkles } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import { clockOf as formatSeconds } from '#shared/motion/audio/audio-figure.ts';
import type { ListedExplainer } from '#shared/service/explainers.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { statusOf } from '../../core/service/network-error.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useExplainerPoster } from '../export/poster.ts';
import { ExampleExplainer } from '../player/example-explainer.tsx';
import './insert.css';

interface InsertExplainerSheetProps {
  workspace: string;
  /** What a new one could be about. */
  prefill: string;
  onClose(): void;
  onInsert(item: ListedExplainer): void;
  onMake(about: string): void;
}

const log = createLogger('motion');

/**
 * The list is loaded by useExplainers, and the choice in it is kept here as an index, which the
 * cards, the arrow keys and the insert button share. The text for a new explainer is independent
 * of the list, so it can be sent while the list is loading or has failed.
 */
export function InsertExplainerSheet(props: InsertExplainerSheetProps): ReactNode {
  const { workspace, prefill, onClose, onInsert, onMake } = props;
  const { t } = useTranslation();
  const [tries, setTries] = useState(0);
  const found = useExplainers(workspace, tries);
  // Loading and failure both leave items null. What tells them apart is found, which picks between
  // the grey frames and the message with its retry button.
  const items = found === 'unread' ? null : found;
  // The first card is chosen from the start, so the insert button works as soon as a list arrives.
  const [chosen, setChosen] = useState(0);
  // The prefill is just the first value; a later change of the prop doesn't overwrite what the
  // person has typed.
  const [about, setAbout] = useState(prefill);
  const aboutId = useId();
  const list = useRef<HTMLDivElement>(null);
  // The keyboard chooses at once, unless the person has begun to write.
  useEffect(() => {
    // The list may arrive late, when the person is already typing; moving the focus then would
    // send their next keys to the cards.
    const isWriting = document.activeElement instanceof HTMLTextAreaElement;
    // The chosen card is the one with tabindex 0, so this finds it without knowing its index.
    if (items?.length && !isWriting) list.current?.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
  }, [items]);
  // Undefined while there is no list or the list is empty, and the footer then has no insert
  // button.
  const item = items?.[chosen];
  return (
    <QuietDialog
      title={t('motionInsert.title')}
      onClose={onClose}
      width={640}
      testId="insert-explainer"
      footer={
        item && (
          <Button look="primary" testId="insert-explainer-go" onClick={() => onInsert(item)}>
            {t('motionInsert.insert')}
          </Button>
        )
      }
    >
      <div className="mxi-sheet">
        {found === 'unread' && (
          <p role="alert">
            {t('liveData.unread')}{' '}
            <Button look="outline" onClick={() => setTries(tries + 1)}>
              {t('common.retry')}
            </Button>
          </p>
        )}
        {found === null && (
          <div className="mxi-grid" aria-busy="true">
            <span className="mxi-frame" />
            <span className="mxi-frame" />
            <span className="mxi-frame" />
          </div>
        )}
        {items?.length === 0 && <ExampleExplainer />}
        {items !== null && items.length > 0 && (
          <div
            ref={list}
            className="mxi-grid"
            role="listbox"
            aria-label={t('motionInsert.yours')}
            onKeyDown={(event) => moveChoice(event, chosen, items.length, setChosen)}
          >
            {items.map((one, i) => (
              <ExplainerCard
                key={one.filePath}
                item={one}
                i={i}
                on={i === chosen}
                onChoose={() => setChosen(i)}
                onInsert={() => onInsert(one)}
              />
            ))}
          </div>
        )}
        <form
          className="mxi-make"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew. The
            // text is checked again below because blank text must not start an explainer, whatever
            // way the form was submitted.
            event.preventDefault();
            if (about.trim()) onMake(about.trim());
          }}
        >
          <label htmlFor={aboutId}>{t('motionInsert.makeLabel')}</label>
          <textarea
            id={aboutId}
            className="ds-field"
            rows={2}
            dir="auto"
            value={about}
            placeholder={t('motionInsert.makePlaceholder')}
            onChange={({ target }) => setAbout(target.value)}
          />
          <Button look="outline" type="submit" disabled={!about.trim()} testId="insert-explainer-make">
            <Sparkles size={16} aria-hidden="true" />
            {t('motionInsert.make')}
          </Button>
        </form>
      </div>
    </QuietDialog>
  );
}

interface ExplainerCardProps {
  item: ListedExplainer;
  i: number;
  on: boolean;
  onChoose(): void;
  onInsert(): void;
}

/**
 * One click chooses, a double click inserts at once. Just the chosen card can be reached with Tab;
 * the others have tabindex -1 and are reached with the arrow keys, which moveChoice finds by
 * data-index. Without a title the card shows the file name, so Heart.html reads as Heart.
 */
export function ExplainerCard({ item, i, on, onChoose, onInsert }: ExplainerCardProps): ReactNode {
  const poster = useExplainerPoster(item.filePath);
  return (
    <button
      type="button"
      className="mxi-card"
      role="option"
      aria-selected={on}
      tabIndex={on ? 0 : -1}
      data-index={i}
      onClick={onChoose}
      onDoubleClick={onInsert}
    >
      <span className="mxi-frame">
        {poster ? <img src={poster} alt="" /> : <Film size={22} aria-hidden="true" />}
        {item.seconds ? (
          <span className="mxi-length">
            <Play size={11} aria-hidden="true" />
            {formatSeconds(item.seconds)}
          </span>
        ) : null}
      </span>
      <span className="mxi-name" dir="auto">
        {item.title || leafOf(item.filePath).replace(/\.html?$/i, '')}
      </span>
    </button>
  );
}

/** Null until the service has answered. Each of `tries` asks anew. */
function useExplainers(workspace: string, tries: number): readonly ListedExplainer[] | 'unread' | null {
  const [items, setItems] = useState<readonly ListedExplainer[] | 'unread' | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the person asks for another try.
  useEffect(() => {
    let isWanted = true;
    // Another try or another workspace goes back to the loading frames instead of leaving the old
    // list or the error on show.
    setItems(null);
    // An answer without a list counts as an empty one, which shows the example rather than an
    // error.
    ask('GET /motion/explainers', {}, { query: { mine: 1, workspace }, noRetry: true }).then(
      ({ explainers = [] }) => isWanted && setItems(explainers),
      (error) => {
        log.warn('[insert-into-page] list failed', statusOf(error));
        if (isWanted) setItems('unread');
      },
    );
    // A late answer to an earlier request must not replace the list of the one that followed it.
    return () => {
      isWanted = false;
    };
  }, [workspace, tries]);
  return items;
}

/**
 * Moves the choice and the focus together through the grid. With 7 cards in 3 columns, ArrowDown
 * goes from card 1 to card 4; from there it would be 7, which is past the last index, so nothing
 * happens. The choice doesn't wrap around at the ends.
 */
function moveChoice(
  event: KeyboardEvent<HTMLElement>,
  now: number,
  count: number,
  choose: (i: number) => void,
) {
  // In a right-to-left layout the next card lies to the left, so the two horizontal arrows change
  // places.
  const isRtl = getComputedStyle(event.currentTarget).direction === 'rtl';
  const ahead = isRtl ? 'ArrowLeft' : 'ArrowRight';
  const back = isRtl ? 'ArrowRight' : 'ArrowLeft';
  // The computed style lists the real width of each column, such as three pixel values parted by
  // spaces, so the count follows the present width of the dialog.
  const columns = getComputedStyle(event.currentTarget).gridTemplateColumns.split(' ').length;
  const step = new Map([
    [ahead, 1],
    [back, -1],
    ['ArrowDown', columns],
    ['ArrowUp', -columns],
  ]).get(event.key);
  const next = now + (step ?? 0);
  // Other keys, and steps beyond the grid, leave before the event is touched and keep their usual
  // effect in the browser.
  if (!step || next < 0 || next >= count) return;
  event.preventDefault();
  choose(next);
  // The card still has tabindex -1 until the next render, but it can be focused by script all the
  // same.
  event.currentTarget.querySelector<HTMLElement>(`[data-index="${next}"]`)?.focus();
}
