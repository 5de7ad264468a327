// Finds words in the open page and puts others in their place. The page's frame does both; the bar shows what it answers.

import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { FindResult } from '#shared/frame/find-in-page.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { Chip } from '../../core/kit/controls/chip.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { toEditorFrame } from '../frame/frame-target.ts';
import { onFrameReport } from '../reports/frame-reports.ts';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import { ChevronDown, ChevronRight, ChevronUp, Cross, Magnifier } from './find-glyphs.tsx';
import './find.css';

/** What the bar is to look for at first; another `n` asks again. */
export interface FindRequest {
  /**
   * If empty, a later request leaves the words in the field alone and just brings the keyboard
   * there.
   */
  query: string;
  n: number;
}

export interface FindBarProps {
  request?: FindRequest;
  /** The page may be changed. */
  canReplace: boolean;
  /**
   * Called by Escape and by the close button. The bar doesn't hide itself: whoever renders it has
   * to take it away, and the unmount then ends the search in the frame.
   */
  onClose(): void;
}

/**
 * Both the state at the start and what is sent with the empty search at the end.
 */
const NO_OPTIONS = { caseSensitive: false, wholeWord: false, useRegex: false };

/**
 * The bar keeps no matches of its own. Changes of the words or options go out as `find:highlight`,
 * the buttons and Enter send steps and replacements, and what is shown comes from the last
 * `find:result`, apart from the count after replacing all.
 */
export function FindBar({ request, canReplace, onClose }: FindBarProps): ReactNode {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  // Starting with the requested words makes the first search the right one. The effect that sets
  // them again on mount then changes nothing, and no second search is sent.
  const [query, setQuery] = useState(request?.query ?? '');
  const [options, setOptions] = useState(NO_OPTIONS);
  const [isReplacing, setReplacing] = useState(false);
  const [replacement, setReplacement] = useState('');
  // Null until the frame has answered once. Until then the status is empty, and the buttons for
  // stepping and replacing are disabled.
  const [result, setResult] = useState<FindResult | null>(null);
  // While this is a number, the status shows it instead of the place among the matches. Null means
  // that there is no such message.
  const [replaced, setReplaced] = useState<number | null>(null);
  useKeyboardReturn();

  // Reads the words and options of the latest render. The listener below is set up once and would
  // otherwise repeat the search that stood when the bar mounted.
  const search = useEffectEvent(() => toEditorFrame('find:highlight', { query, ...options }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of these is another search.
  useEffect(() => {
    // The count belongs to the search before this one.
    setReplaced(null);
    search();
  }, [query, options]);
  useEffect(() => {
    const onResult = (found: FindResult) => {
      // `dynamic` is the part of the total that replacing leaves as it is. After replacing all,
      // the total comes down to it and the message may stay; 3 found with 1 dynamic means that
      // there is something to replace again.
      setResult(found);
      // An undo has brought them back.
      if (found.total > found.dynamic) setReplaced(null);
    };
    // A frame that reports itself ready gets the current search once more, as it may have loaded
    // since the last one was sent.
    const ends = [onFrameReport('find:result', onResult), onFrameReport('frame:ready', () => search())];
    return () => {
      for (const end of ends) end();
      // The frame stays when the bar goes, so the last search is replaced by an empty one.
      toEditorFrame('find:highlight', { query: '', ...NO_OPTIONS });
    };
  }, []);
  useEffect(() => {
    // This runs for a new request object, not for a new `n` as such. A parent has to keep the
    // object between its renders, or what was typed would be overwritten by the request.
    if (request?.query) setQuery(request.query);
    field.current?.focus();
    field.current?.select();
  }, [request]);

  const total = result?.total ?? 0;
  // Sends just the direction. The place shown moves when the frame answers with a new `active`.
  const step = (by: 1 | -1) => toEditorFrame('find:step', { by });
  const replaceAll = () => {
    toEditorFrame('find:replaceAll', { replacement });
    // Worked out from the last result, without waiting for the frame: of 3 matches with 1 dynamic,
    // 2 are said to be replaced.
    setReplaced(total - (result?.dynamic ?? 0));
    // The button has nothing left to do, and the keyboard would be lost with it.
    field.current?.focus();
  };
  // Sits on the whole bar, so Escape works from its buttons and both fields. While an input method
  // is composing, the key belongs to that. Stopping the event keeps handlers further up from
  // closing something else, too.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    event.stopPropagation();
    onClose();
  };
  // Wraps what a field does on Enter. Other keys, and an Enter that ends a composition, pass
  // through untouched; the event is handed on because Shift, Ctrl and Cmd change what is done.
  const onEnter = (run: (event: KeyboardEvent) => void) => (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    run(event);
  };

  return (
    <search className="fb-bar" aria-label={t('find.label')} data-testid="find-bar" onKeyDown={onKeyDown}>
      <div className="fb-row">
        {canReplace && (
          <IconButton
            label={t('find.showReplace')}
            className="fb-fold"
            aria-expanded={isReplacing}
            onClick={() => setReplacing(!isReplacing)}
          >
            <ChevronRight />
          </IconButton>
        )}
        <span className="fb-field">
          <Magnifier />
          <input
            ref={field}
            value={query}
            placeholder={t('find.placeholder')}
            aria-label={t('find.placeholder')}
            aria-describedby="fb-state"
            autoComplete="off"
            spellCheck={false}
            onChange={(event) => setQuery(event.target.value)}
            onKeyDown={onEnter((event) => step(event.shiftKey ? -1 : 1))}
          />
          <span
            id="fb-state"
            className="fb-state"
            role="status"
            data-none={(query && !total && replaced === null) || undefined}
          >
            {replaced === null ? stateText() : t('find.replaced', { count: replaced })}
          </span>
          {query && (
            <button
              type="button"
              className="fb-clear"
              aria-label={t('find.clear')}
              onClick={() => {
                // The clear button disappears with the last letter, so the keyboard has to move to
                // the field.
                setQuery('');
                field.current?.focus();
              }}
            >
              <Cross />
            </button>
          )}
        </span>
        <IconButton label={t('find.previous')} disabled={!total} onClick={() => step(-1)}>
          <ChevronUp />
        </IconButton>
        <IconButton label={t('find.next')} disabled={!total} onClick={() => step(1)}>
          <ChevronDown />
        </IconButton>
        <IconButton label={t('find.close')} onClick={onClose}>
          <Cross />
        </IconButton>
      </div>
      <div className="fb-row fb-options">
        <OptionToggle
          active={options.caseSensitive}
          onClick={() => setOptions({ ...options, caseSensitive: !options.caseSensitive })}
          title={t('find.caseSensitive')}
          label="Aa"
        />
        <OptionToggle
          active={options.wholeWord}
          onClick={() => setOptions({ ...options, wholeWord: !options.wholeWord })}
          title={t('find.wholeWord')}
          label={t('find.wholeWordShort')}
        />
        <OptionToggle
          active={options.useRegex}
          onClick={() => setOptions({ ...options, useRegex: !options.useRegex })}
          title={t('find.regex')}
          label=".*"
        />
      </div>
      {isReplacing && canReplace && (
        <div className="fb-row">
          <span className="fb-field">
            <input
              value={replacement}
              placeholder={t('find.replacement')}
              aria-label={t('find.replacement')}
              autoComplete="off"
              onChange={(event) => setReplacement(event.target.value)}
              onKeyDown={onEnter((event) =>
                event.ctrlKey || event.metaKey ? replaceAll() : toEditorFrame('find:replace', { replacement }),
              )}
            />
          </span>
          <Button
            look="outline"
            disabled={!total}
            onClick={() => {
              // The count of an earlier replacing of all would otherwise hide the place of the
              // match.
              setReplaced(null);
              toEditorFrame('find:replace', { replacement });
            }}
          >
            {t('find.replace')}
          </Button>
          <Button look="outline" disabled={!total} onClick={replaceAll}>
            {t('find.replaceAll')}
          </Button>
        </div>
      )}
      {isReplacing && Boolean(result?.dynamic) && (
        <p className="fb-note">{t('find.computed', { count: result!.dynamic })}</p>
      )}
    </search>
  );

  // The order of the checks matters: a broken pattern also has a total of 0 and would be called a
  // search without matches. `active` counts from zero, so 1 with a total of 3 gives place 2.
  function stateText(): string {
    if (!query || !result) return '';
    if (options.useRegex && !isPattern(query)) return t('find.badPattern');
    return total ? t('find.place', { place: result.active + 1, total }) : t('find.none');
  }
}

interface OptionToggleProps {
  active: boolean;
  onClick(): void;
  title: string;
  /**
   * The short sign that is seen, such as `Aa`. The title is what a screen reader says in its
   * place.
   */
  label: string;
}

/**
 * Keeps no state: the caller flips its own option on a click and passes the new value back as
 * `active`.
 */
export function OptionToggle({ active, onClick, title, label }: OptionToggleProps): ReactNode {
  return (
    <Chip small isChosen={active} aria-label={title} title={title} onClick={onClick}>
      {label}
    </Chip>
  );
}

/**
 * Compiling is the whole test, as `RegExp` throws on bad syntax: `(` gives false, `a+` gives true.
 * Nothing is searched here.
 */
function isPattern(text: string): boolean {
  try {
    new RegExp(text);
    return true;
  } catch {
    return false;
  }
}
