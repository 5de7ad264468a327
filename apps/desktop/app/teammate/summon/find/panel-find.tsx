// In the panel: many pictures that look alike by name are told apart by a question.
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { errCode } from '#shared/crypto/err-code.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { ShownMine } from '../session/settle-answer.ts';
import { FindHelp } from './find-help.tsx';
import { answer, FIND_START, notThese, unanswer, undoNotThese } from './find-state.ts';
import type { ThumbnailOf } from './find-thumb.tsx';
import { findView } from './find-view.ts';

export interface PanelFindProps {
  t: Translate;
  locale: string;
  own: MineHost;
  mine: ShownMine;
  /** The person has found it. */
  onPick(ref: string): void;
  /** The question has gone, and the keyboard with it. */
  onLeft?(): void;
}

const log = createLogger('summon');

export function PanelFind({ t, locale, own, mine, onPick, onLeft }: PanelFindProps): ReactNode {
  const { q, all, help, cut } = mine;
  // The answers are kept together with the search they were given for. Once `q` differs they are
  // passed over in that same render, so no old answer narrows the rows of a new search, and no
  // effect is needed to reset them.
  const [held, setHeld] = useState({ q, state: FIND_START });
  const state = held.q === q ? held.state : FIND_START;
  const change = (next: typeof state) => setHeld({ q, state: next });
  const view = useMemo(
    () => findView(all, help, state, { ask: q, now: Date.now(), absent: cut?.missed === 'absent' }),
    [all, help, state, q, cut],
  );
  // FindThumb finds its pictures by the identity of this function. A new one on each render would
  // start with a new source each time.
  const thumbnail: ThumbnailOf = useMemo(
    () => (ref, atS) => own.thumbnail(ref, { size: 'card', ...(atS !== undefined && { atS }) }),
    [own],
  );
  // The newest callback is read through the ref, so a parent that passes a new `onLeft` on each
  // render doesn't set off the effect again; only a change of `off` does.
  const left = useRef(onLeft);
  left.current = onLeft;
  useEffect(() => {
    if (state.off) left.current?.();
  }, [state.off]);
  // Has to stay below the hooks, which must run in the same order on every render.
  if (!view) return null;
  return (
    <FindHelp
      t={t}
      locale={locale}
      view={view}
      thumbnail={thumbnail}
      onAnswer={(question, option) => change(answer(state, question, option))}
      onUndo={(index) => change(unanswer(state, index))}
      onPick={({ ref }) => {
        // The verdict isn't waited for: if it fails, that is logged and the pick still counts. A
        // host without `verdict` skips the whole chain, `catch` included.
        change({ ...state, off: true, picked: ref });
        own.verdict?.(q, ref, 'yes').catch((error) => {
          log.warn('[summon-home] verdict failed', { err: errCode(error) });
        });
        onPick(ref);
      }}
      onAll={() => change({ ...state, off: true })}
      onNotThese={(refs) => change(notThese(state, refs))}
      onUndoNotThese={() => change(undoNotThese(state))}
    />
  );
}
