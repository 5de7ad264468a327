// Asks the person about the file that they mean, and shows a few that it could be.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { FindHelpOption, FindHelpQuestion } from '#shared/asks/results/find-help.ts';
import { Chip } from '../../../core/kit/controls/chip.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import './find-help.css';
import { FindThumb, type ThumbnailOf } from './find-thumb.tsx';
import type { FindView } from './find-view.ts';
import { tileCaption } from './tile-caption.ts';

export interface FindHelpProps {
  /** It stands inside a dock. */
  sub?: boolean;
  t: Translate;
  locale: string;
  view: FindView;
  thumbnail: ThumbnailOf;
  onAnswer(question: FindHelpQuestion, option: FindHelpOption): void;
  /** Takes back one of the answers. */
  onUndo(index: number): void;
  onPick(row: FindRow): void;
  /** The person would rather look through all of them. */
  onAll(): void;
  /**
   * Gets the refs of the tiles that are on show when the link is pressed.
   */
  onNotThese(refs: string[]): void;
  onUndoNotThese(): void;
}

export function FindHelp(props: FindHelpProps): ReactNode {
  const { sub, t, locale, view, thumbnail, onAnswer, onUndo, onPick, onAll } = props;
  const { question, tiles, answers, skipped, exhausted } = view;
  // Serves as both the section's label and its status line, so a screen reader that lands on the
  // section hears the current question.
  const title = titleOf(t, view);
  const section = useRef<HTMLElement>(null);
  // Whether the focus was last known to be inside the section. It is a ref because no output
  // depends on it, and a change shouldn't render again.
  const hasKeyboard = useRef(false);
  // What was pressed may be gone: the next question is where the person goes on.
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each answer.
  useEffect(() => {
    // When a pressed chip disappears, the browser leaves the focus on the body. Only then is it
    // brought back to the section, so someone who has moved on to another field isn't pulled away.
    if (hasKeyboard.current && document.activeElement === document.body) section.current?.focus();
  }, [view]);
  return (
    <section
      ref={section}
      className="sm-find"
      tabIndex={-1}
      aria-label={title}
      data-sub={sub || undefined}
      data-testid="find-help"
      onFocus={() => {
        // React's focus events bubble, so this also hears of every chip, tile and link inside.
        hasKeyboard.current = true;
      }}
      onBlur={({ relatedTarget }) => {
        // Without a `relatedTarget` the focus went to no other element, as may happen when the
        // focused chip is removed or the window loses focus. The flag then stays as it was, or the
        // effect above couldn't bring the focus back. With one, it tells whether the focus is
        // still inside.
        if (relatedTarget) hasKeyboard.current = section.current!.contains(relatedTarget);
      }}
    >
      {(answers.length > 0 || skipped > 0) && (
        <div className="sm-find-chips">
          {answers.map(({ option }, at) => (
            <Chip key={`${at} ${option.id}`} small isChosen onClick={() => onUndo(at)}>
              {optionWords(t, option)}
              <X size={14} aria-hidden="true" />
            </Chip>
          ))}
          {skipped > 0 && (
            <Chip small onClick={props.onUndoNotThese}>
              {t('teammate.find.undoNotThese')}
            </Chip>
          )}
        </div>
      )}
      <p className="sm-find-title" role="status">
        {title}
      </p>
      {question && (
        <div className="sm-find-chips">
          {question.options.map((option) => (
            <Chip key={option.id} small={sub} onClick={() => onAnswer(question, option)}>
              {optionWords(t, option)}
            </Chip>
          ))}
        </div>
      )}
      {tiles.length > 0 && (
        <div className="sm-find-tiles">
          {tiles.map((row) => (
            <Tile key={row.ref} row={row} locale={locale} thumbnail={thumbnail} onPick={() => onPick(row)} />
          ))}
        </div>
      )}
      <div className="sm-find-links">
        {!exhausted && (
          <button
            type="button"
            className="sm-find-link"
            onClick={() => props.onNotThese(tiles.map(({ ref }) => ref))}
          >
            {t(tiles.length === 1 ? 'teammate.find.notThis' : 'teammate.find.notThese')}
          </button>
        )}
        <button type="button" className="sm-find-link" onClick={onAll}>
          {t('teammate.find.all')}
        </button>
      </div>
    </section>
  );
}

interface TileProps {
  row: FindRow;
  locale: string;
  thumbnail: ThumbnailOf;
  onPick(): void;
}

/**
 * The caption can differ from the file's name, so the full name is kept as the tooltip. A tile
 * without a `when` simply lacks that line.
 */
function Tile({ row, locale, thumbnail, onPick }: TileProps): ReactNode {
  const { name, when } = tileCaption(row, locale);
  return (
    <button type="button" className="sm-find-tile" title={row.name} data-find={row.ref} onClick={onPick}>
      <FindThumb thumbnail={thumbnail} row={row} />
      <span dir="auto">{name}</span>
      {when && <small>{when}</small>}
    </button>
  );
}

/**
 * The order decides: an open question comes before everything, even when the view is exhausted.
 * After that comes the exhausted text, then the one for a single match, and last the number that
 * fit.
 */
function titleOf(t: Translate, { question, exhausted, only, fit }: FindView): string {
  if (question) return t(`teammate.find.q.${question.facet}`);
  if (exhausted) return t('teammate.find.exhausted');
  return only ? t('teammate.find.only') : t('teammate.find.fit', { n: fit });
}

function optionWords(t: Translate, { key, label, id }: FindHelpOption): string {
  // A ready label is shown untranslated, otherwise the key picks a translated wording, and the
  // bare id is the last resort. Only a missing label falls through; an empty one would be shown as
  // it is.
  return label ?? (key ? t(`teammate.find.option.${key}`) : id);
}
