// Everything that an ask for "all" of something means, however much it is: only the rows in view are drawn.
import { ArrowLeft } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import { keyOf } from '#shared/frame/key-of.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { IconButton } from '../../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../../core/words/translate.ts';
import { AllRow } from '../rows/all-row.tsx';
import { useStableHandlers } from '../rows/use-stable-handlers.ts';
import { windowRows } from '../rows/window-rows.ts';
import './all-list.css';
import { isIn, type OpenSet } from './open-set.ts';
import { setWords } from './set-words.ts';
import { useWholeRows } from './use-whole-rows.ts';

export interface AllListProps {
  t: Translate;
  locale: string;
  mine: MineHost;
  /**
   * Includes the files that were taken out; `set.out` only decides which rows are ticked.
   */
  set: OpenSet;
  /** Takes a file out of the set, or puts it back. Absent where nothing can be sent. */
  onToggle?: ((row: FindRow) => void) | undefined;
  onOpen(ref: string): void;
  onBack(): void;
  /** It has gone, and the keyboard with it. */
  onLeft(): void;
}

/** As the styles have it. */
const ROW_H = 56;

/**
 * Scrolling sets `view`, from which `windowRows` works out the places to draw, and `useWholeRows`
 * reads the files for them. Keys move `at`, and `go` scrolls the list if the row is out of sight,
 * which starts the same round again.
 */
export function AllList(props: AllListProps): ReactNode {
  const { t, locale, mine, set, onToggle, onOpen, onBack, onLeft } = props;
  const id = useId();
  const list = useRef<HTMLDivElement>(null);
  // The height is unknown until the list is in the document, so the effect below measures it once;
  // after that, each scroll does.
  const [view, setView] = useState({ scrollTop: 0, viewH: 0 });
  // A place in the set, not a file's ref, so it can point to a row that hasn't been read yet.
  const [at, setAt] = useState(0);
  // Files taken out still count here: they keep their rows, so that they can be ticked again.
  const total = set.sure;
  const { from, to } = windowRows({ total, rowH: ROW_H, ...view });
  const { rows, isGone } = useWholeRows(mine, set.key, { from, to });
  // Both are keyed by the file's ref, so opening and ticking each need their own.
  const [open, tick] = [useStableHandlers(), useStableHandlers()];
  const look = (): void => {
    const { scrollTop = 0, clientHeight = 0 } = list.current ?? {};
    setView({ scrollTop, viewH: clientHeight });
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as it opens.
  useEffect(() => {
    // The list takes the keys from now on; `preventScroll` keeps the browser from moving the page
    // to it.
    list.current?.focus({ preventScroll: true });
    look();
    // Runs when the list is removed. As the effect runs once, this is the `onLeft` of the first
    // render.
    return onLeft;
  }, []);

  // Accepts any number and brings it into the set, or to 0 if the set is empty. It scrolls no
  // further than needed: in a list 560 high at the top, row 10 ends at 616, so the list moves by
  // 56.
  function go(next: number): void {
    const row = Math.max(0, Math.min(next, total - 1));
    const { scrollTop, clientHeight } = list.current!;
    const [top, end] = [row * ROW_H, (row + 1) * ROW_H];
    setAt(row);
    if (top < scrollTop) list.current!.scrollTop = top;
    else if (end > scrollTop + clientHeight) list.current!.scrollTop = end - clientHeight;
  }

  function press(event: KeyboardEvent): void {
    // One row less than fit, so that a row seen before stays in sight: 600 / 56 gives 10 whole
    // rows, hence steps of 9. It is at least 1, even before the height is known.
    const page = Math.max(1, Math.floor(view.viewH / ROW_H) - 1);
    // These may lie outside the set, as `total` does by one; `go` corrects them.
    const steps = {
      ArrowDown: at + 1,
      ArrowUp: at - 1,
      PageDown: at + page,
      PageUp: at - page,
      Home: 0,
      End: total,
    };
    const key = keyOf(event) ?? '';
    // Undefined while its page is being read. Enter and space then do nothing here, but moving on
    // still works.
    const row = rows.get(at);
    if (Object.hasOwn(steps, key)) go(steps[key as keyof typeof steps]);
    else if (key === 'Enter' && row) onOpen(row.ref);
    else if (key === ' ' && row && onToggle) onToggle(row);
    else return;
    // Reached only by keys that were used. Without it the browser would also scroll the list for
    // arrows and space.
    event.preventDefault();
  }

  const words = setWords(t, locale, set);
  return (
    <section className="sm-all" data-testid="summon-all">
      <div className="sm-all-head">
        <IconButton label={t('teammate.w3.summon.all.back')} onClick={onBack}>
          <ArrowLeft size={18} />
        </IconButton>
        <h3>{words}</h3>
      </div>
      {isGone && <p className="sm-say">{t('teammate.w3.summon.all.gone')}</p>}
      <div
        ref={list}
        className="sm-all-list"
        role="listbox"
        aria-multiselectable={onToggle !== undefined}
        tabIndex={0}
        aria-label={words}
        aria-activedescendant={rows.has(at) ? `${id}-${at}` : undefined}
        data-all-list=""
        onScroll={look}
        onKeyDown={press}
      >
        <div role="none" style={{ height: total * ROW_H, paddingTop: from * ROW_H }}>
          {Array.from({ length: to - from }, (_, step) => {
            const place = from + step;
            // A place without its file yet gets an empty row, so the rows below it don't jump when
            // the page arrives.
            const row = rows.get(place);
            return row ? (
              <AllRow
                key={place}
                id={`${id}-${place}`}
                row={row}
                mine={mine}
                locale={locale}
                isChosen={place === at}
                {...(onToggle && {
                  on: isIn(set, row),
                  onTick: tick(row.ref, () => onToggle(row))!,
                })}
                onOpen={open(row.ref, () => onOpen(row.ref))!}
              />
            ) : (
              <div key={place} className="sm-row" role="none" />
            );
          })}
        </div>
      </div>
    </section>
  );
}
