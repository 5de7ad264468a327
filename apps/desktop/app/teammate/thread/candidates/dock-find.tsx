// Among many pictures that look alike, a question or two lead to the one that was asked for.
import { type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { candidateFindRow } from '../../summon/find/candidate-row.ts';
import { FindHelp } from '../../summon/find/find-help.tsx';
import {
  answer,
  FIND_START,
  type FindState,
  notThese,
  unanswer,
  undoNotThese,
} from '../../summon/find/find-state.ts';
import type { ThumbnailOf } from '../../summon/find/find-thumb.tsx';
import { findView } from '../../summon/find/find-view.ts';
import type { ThreadEnv } from '../thread-env.ts';

export interface DockFindInputs {
  /** Another one begins anew. */
  resetKey: string;
  /**
   * The view is worked out again whenever this array is another one, so callers should pass the
   * same array as long as the rows are the same.
   */
  rows: readonly OfferCandidate[];
  enabled: boolean;
  askText: string;
  onPick(ref: string): void;
}

/** Null where there is nothing to ask. */
export function useDockFind(
  { t, locale, host }: Pick<ThreadEnv, 't' | 'locale' | 'host'>,
  { resetKey, rows, enabled, askText, onPick }: DockFindInputs,
): ReactNode {
  // The state is kept together with the key it belongs to. When `resetKey` changes, the old state
  // no longer matches and this very render starts from `FIND_START`, without an effect and without
  // a moment in which old answers narrow new rows.
  const [held, setHeld] = useState({ resetKey, state: FIND_START });
  const state = held.resetKey === resetKey ? held.state : FIND_START;
  const change = (next: FindState): void => setHeld({ resetKey, state: next });
  // Without pictures for all rows, `view` is null and no question is asked.
  const isOn = enabled && drawsAll(host, rows);
  // `Date.now()` is read only when one of the inputs changes, so plain re-renders don't shift what
  // depends on the time.
  const view = useMemo(
    () =>
      isOn ? findView(rows.map(candidateFindRow), undefined, state, { ask: askText, now: Date.now() }) : null,
    [isOn, rows, state, askText],
  );
  // Stands before the early return, since hooks must run in the same order in each render.
  const thumbnail = useCardPictures(host, rows);
  if (!view) return null;
  return (
    <FindHelp
      sub
      t={t}
      locale={locale}
      view={view}
      thumbnail={thumbnail}
      onAnswer={(question, option) => {
        // Logs the facet only, not the chosen option; below, "none of these" logs a count and not
        // the refs.
        log.debug('[dock-find] answered', { facet: question.facet });
        change(answer(state, question, option));
      }}
      onUndo={(index) => change(unanswer(state, index))}
      onPick={({ ref }) => {
        // Turns the questions off and remembers the pick in one change, before the caller hears of
        // it. Showing all rows turns them off as well, but without setting a pick.
        change({ ...state, off: true, picked: ref });
        onPick(ref);
      }}
      onAll={() => change({ ...state, off: true })}
      onNotThese={(refs) => {
        log.debug('[dock-find] none of these', { count: refs.length });
        change(notThese(state, refs));
      }}
      onUndoNotThese={() => change(undoNotThese(state))}
    />
  );
}

/** Nobody tells pictures apart that they can't see. */
function drawsAll(host: TeammateHost, rows: readonly OfferCandidate[]): boolean {
  // One row that the host doesn't own is enough to turn the help off. `every` is true for no rows,
  // so an empty list passes here.
  return (
    Boolean(host.candidateThumbnail && host.ownsCandidate) && rows.every((row) => host.ownsCandidate!(row))
  );
}

/** Always the same function: the pictures are kept by it. */
function useCardPictures(host: TeammateHost, rows: readonly OfferCandidate[]): ThumbnailOf {
  const latest = useRef(rows);
  // Set in each render, so the callback below finds the current rows although it is not made anew
  // for them.
  latest.current = rows;
  return useCallback(
    async (ref) => {
      // A ref that has left the rows by the time its picture is asked for gives null, and the host
      // isn't asked.
      const row = latest.current.find((one) => one.ref === ref);
      // The pictures come in the "card" size; a host that has none for the row gives null, too.
      return (row && (await host.candidateThumbnail?.(row, { size: 'card' }))) ?? null;
    },
    [host],
  );
}

const log = createLogger('teammate');
