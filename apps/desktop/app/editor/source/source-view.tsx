// The open page as its HTML source, to be read, searched and copied. Only the lines in sight are drawn.
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { commandLetter } from '#shared/frame/command-letter.ts';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { ChevronDown, ChevronUp, Cross, Magnifier } from '../find/find-glyphs.tsx';
import { useKeyboardReturn } from '../view/keyboard-return.ts';
import { HighlightLine, SOURCE_LINE_PX } from './source-line.tsx';
import { CodeBracketIcon } from './tool-glyphs.tsx';
import './source.css';

export interface SourceViewProps {
  html: string;
  onClose(): void;
}

/** Drawn above and below what is in sight. */
const SPARE_LINES = 20;

/**
 * Splits the source into lines of a fixed height, so a scroll position and a line number can be
 * worked out from each other without measuring rows. Drawing, jumping to a match and selecting by
 * click all depend on SOURCE_LINE_PX being the true height of a row.
 */
export function SourceView({ html, onClose }: SourceViewProps): ReactNode {
  const { t } = useTranslation();
  const text = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  // No height is known at the first drawing, so 80 lines stand in until look has measured the
  // element.
  const [sight, setSight] = useState({ from: 0, to: 80 });
  const [query, setQuery] = useState('');
  const [at, setAt] = useState(0);
  const [selected, setSelected] = useState<{ from: number; to: number } | null>(null);
  // The pair \r\n comes first in the pattern, or each such break would count as two and add an
  // empty line.
  const lines = useMemo(() => html.split(/\r\n|\r|\n/), [html]);
  const matches = useMemo(() => linesWith(lines, query), [lines, query]);
  // Without matches the remainder is NaN and active is undefined. The remainder also keeps the
  // place in range when a new html leaves fewer matches than before.
  const active = matches[at % matches.length];
  useKeyboardReturn();

  useEffect(() => {
    const look = () => {
      const { scrollTop, clientHeight } = text.current!;
      const from = Math.max(0, Math.floor(scrollTop / SOURCE_LINE_PX) - SPARE_LINES);
      setSight({ from, to: from + Math.ceil(clientHeight / SOURCE_LINE_PX) + 2 * SPARE_LINES });
    };
    look();
    text.current!.focus({ preventScroll: true });
    text.current!.addEventListener('scroll', look, { passive: true });
    const sizes = new ResizeObserver(look);
    sizes.observe(text.current!);
    return () => sizes.disconnect();
  }, []);
  useEffect(() => {
    if (active === undefined) return;
    text.current!.scrollTop = active * SOURCE_LINE_PX - text.current!.clientHeight / 2;
  }, [active]);

  // Goes round at both ends. Adding the length keeps the sum from being negative: from place 0 of
  // 5, a step of -1 gives 4.
  const step = (by: number) => matches.length && setAt((at + by + matches.length) % matches.length);
  const onKeyDown = (event: KeyboardEvent) => {
    // Exactly one of the two keys must be down. Keys that aren't handled return early and keep
    // their usual effect; so does copying while text is selected, which is left to the browser.
    const hasCommand = event.ctrlKey !== event.metaKey;
    if (event.key === 'Escape') onClose();
    else if (hasCommand && commandLetter(event) === 'f') field.current?.focus();
    else if (hasCommand && commandLetter(event) === 'c' && selected && String(getSelection()) === '') {
      void navigator.clipboard.writeText(lines.slice(selected.from, selected.to + 1).join('\n'));
    } else return;
    event.preventDefault();
    event.stopPropagation();
  };
  const selectLine = (event: MouseEvent) => {
    // Dragging over text also ends in a click, and that must not select a line as well.
    if (String(getSelection())) return;
    const top = event.clientY - text.current!.getBoundingClientRect().top + text.current!.scrollTop;
    const line = Math.min(lines.length - 1, Math.floor(top / SOURCE_LINE_PX));
    const from = event.shiftKey && selected ? selected.from : line;
    setSelected({ from: Math.min(from, line), to: Math.max(from, line) });
  };

  return (
    <section className="sv" aria-label={t('source.title')} data-testid="source-view" onKeyDown={onKeyDown}>
      <div className="sv-head">
        <CodeBracketIcon />
        <h2>{t('source.title')}</h2>
        <label className="fb-field sv-field">
          <Magnifier />
          <input
            ref={field}
            value={query}
            placeholder={t('source.find')}
            aria-label={t('source.find')}
            spellCheck={false}
            onChange={(event) => {
              setQuery(event.target.value);
              // Another query has other matches, so the search starts again from the first.
              setAt(0);
            }}
            onKeyDown={(event) => {
              // An Enter that only confirms a word in an input method must not move the search.
              if (event.key === 'Enter' && !event.nativeEvent.isComposing) step(event.shiftKey ? -1 : 1);
            }}
          />
          <span className="fb-state" role="status">
            {query &&
              (matches.length
                ? t('source.place', { place: (at % matches.length) + 1, total: matches.length })
                : t('source.none'))}
          </span>
        </label>
        <IconButton label={t('find.previous')} disabled={!matches.length} onClick={() => step(-1)}>
          <ChevronUp />
        </IconButton>
        <IconButton label={t('find.next')} disabled={!matches.length} onClick={() => step(1)}>
          <ChevronDown />
        </IconButton>
        <IconButton label={t('source.close')} onClick={onClose}>
          <Cross />
        </IconButton>
      </div>
      <div
        ref={text}
        className="sv-text"
        role="document"
        aria-label={t('source.title')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: a long text is scrolled with the keyboard.
        tabIndex={0}
        onClick={selectLine}
        dir="ltr"
      >
        <div style={{ height: lines.length * SOURCE_LINE_PX, paddingTop: sight.from * SOURCE_LINE_PX }}>
          {lines.slice(sight.from, sight.to).map((line, index) => {
            // The number in the whole source, not in the drawn slice. As the key it lets rows that
            // stay in sight be kept while scrolling.
            const number = sight.from + index;
            return (
              <HighlightLine
                key={number}
                line={line}
                isSelected={selected !== null && number >= selected.from && number <= selected.to}
                isMatch={query !== '' && line.toLowerCase().includes(query.toLowerCase())}
                isActive={number === active}
              />
            );
          })}
        </div>
      </div>
    </section>
  );
}

/**
 * Gives line numbers from 0 in rising order, one for a line however often the query occurs in it.
 * An empty query is caught first, because every line would contain it.
 */
function linesWith(lines: readonly string[], query: string): number[] {
  const wanted = query.toLowerCase();
  if (!wanted) return [];
  return lines.flatMap((line, number) => (line.toLowerCase().includes(wanted) ? [number] : []));
}
