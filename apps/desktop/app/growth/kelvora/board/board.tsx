// The board of a company and all that stands around it. The window never scrolls; its regions do, each by itself.
import { type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import { useAction } from '../../../core/service/use-action.ts';
import { Understanding } from '../first-run/steps/understanding.tsx';
import { kl } from '../frame/kl.ts';
import { useHasMore } from '../kit/has-more.ts';
import type { Reading } from '../kit/rail/investigation-panel.tsx';
import type { Entity } from '../model/board-items.ts';
import { HistoryView } from '../records/history-view.tsx';
import { ReviewView } from '../records/review-view.tsx';
import { UnreadMoves } from '../records/unread-moves.tsx';
import { carryOutStep } from './carry-out-step.ts';
import type { ConsoleState } from './console-state.ts';
import { useBoardKeys } from './keyboard.ts';
import { FIRST_LOOK, type Look, lanesOf, shownItems } from './look.ts';
import { noneYetPicked, type Picked } from './picked.ts';
import { Inspector } from './pieces/inspector.tsx';
import { Items } from './pieces/items.tsx';
import { LoopStrip } from './pieces/loop-strip.tsx';
import { Palette } from './pieces/palette.tsx';
import { QuestionBar } from './pieces/question-bar.tsx';
import { Rail } from './pieces/rail.tsx';
import { OpenReading } from './pieces/readings.tsx';
import { SideNav } from './pieces/side-nav.tsx';
import { Toolbar } from './pieces/toolbar.tsx';
import { TopBar } from './pieces/top-bar.tsx';
import './board.css';

/**
 * Draws the board's frame and decides what survives a change of company. The look, the search and
 * the open rail live in Board and stay; the picked card and the open reading live in CompanyBoard,
 * which starts anew for another company. There the record is turned by the look into items, and
 * those into lanes, which feed the cards as well as the order of the arrow keys. The middle shows
 * an open reading first, else the board, else OtherView with the history or the moves.
 */
export function Board({ state }: { state: ConsoleState }): ReactNode {
  const [look, setLook] = useState<Look>(FIRST_LOOK);
  const [isSearching, setSearching] = useState(false);
  const [rail, setRail] = useState<'nav' | 'inspector' | null>(null);
  const change = useCallback((news: Partial<Look>) => setLook((now) => ({ ...now, ...news })), []);
  const shared = { state, look, change, isSearching, setSearching, rail, setRail };
  return (
    <div className="kl-light-frame">
      <TopBar state={state} onSearch={() => setSearching(true)} onRail={setRail} />
      {/* What is picked and read belongs to the company. */}
      <CompanyBoard key={state.companyId} {...shared} />
    </div>
  );
}

interface CompanyBoardProps {
  state: ConsoleState;
  look: Look;
  change(news: Partial<Look>): void;
  isSearching: boolean;
  setSearching(isSearching: boolean): void;
  rail: 'nav' | 'inspector' | null;
  setRail(rail: 'nav' | 'inspector' | null): void;
}

function CompanyBoard(props: CompanyBoardProps): ReactNode {
  const { state, look, change, isSearching, setSearching, rail, setRail } = props;
  const { overview, view } = state;
  // Made once and kept without a setter: picking changes this object and not a state of this
  // component, so code that needs the present pick has to ask the object for it.
  const [picked] = useState<Picked>(noneYetPicked);
  const [reading, setReading] = useState<Reading | null>(null);
  const board = useRef<HTMLDivElement>(null);
  const items = useMemo(() => shownItems(overview, look), [overview, look]);
  const lanes = useMemo(() => lanesOf(items, look), [items, look]);
  // The arrows follow what the eye sees: in lanes they go down one lane and on to the next, in a
  // list straight through the items.
  const inOrder = look.layout === 'list' ? items : lanes.flatMap((lane) => lane.items);

  // For a click or a search result, it brings the inspector forward. The arrow keys go through
  // reach instead, which moves the focus and leaves the rail as it is.
  const pick = useCallback(
    (id: string): void => {
      picked.set(id);
      setReading(null);
      setRail('inspector');
    },
    [picked, setRail],
  );
  // A caller can change filters or layout in the same step through `more`. The view is changed
  // only from elsewhere, because show pushes an address, and doing so on the board would add a
  // needless step for Back.
  const showEntity = (entity: Entity, more: Partial<Look> = {}): void => {
    change({ entity, ...more });
    setReading(null);
    setRail(null);
    if (view !== 'board') state.show('board');
  };
  const closeRail = (): void => setRail(null);
  const reach = (id: string): void => {
    picked.set(id);
    // The id goes into a selector, so it is escaped; a quote in it would otherwise break the
    // query. If no such card is drawn, the pick still stands and nothing is focused.
    const place = board.current?.querySelector(`[data-item="${CSS.escape(id)}"]`);
    // The focus must not scroll by itself, so that the next line alone decides, and moves the
    // regions no further than needed.
    place?.querySelector('button')?.focus({ preventScroll: true });
    place?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  };
  // These functions may be new with each render, as the hook keeps the latest ones in a ref behind
  // a single listener. While the palette or a sheet is open the arrows rest, but the palette's own
  // key still works.
  useBoardKeys({
    togglePalette: () => setSearching(!isSearching),
    isBoard: view === 'board' && !isSearching && !state.sheet,
    closeReading: reading && (() => setReading(null)),
    // Worked out when a key is pressed, from the items of the latest render.
    shown: () => inOrder.map(({ id }) => id),
    current: picked.get,
    pick(id) {
      setReading(null);
      reach(id);
    },
  });
  const next = (): void =>
    carryOutStep(overview, {
      think: state.think,
      show: state.show,
      review() {
        // The filter is kept outside this view, so one chosen earlier could otherwise hide the
        // move that waits.
        state.setReviewFilter('all');
        state.show('review');
      },
      openExperiment: () => state.open({ kind: 'experiment' }),
      // The observation starts out tied to the belief under investigation, or to none when nothing
      // is investigated.
      recordObservation: () =>
        state.open({ kind: 'record', belief: overview?.investigation?.primaryAssumption ?? null }),
      decide: () => state.open({ kind: 'decision' }),
    });
  // A reading needs the record, so while that is unavailable the view underneath is shown, though
  // the reading stays chosen.
  const isReading = reading !== null && overview !== undefined;
  return (
    <div className="kl-light-columns">
      <Rail side="start" name="Navigation" isOpen={rail === 'nav'} onClose={closeRail}>
        <SideNav
          state={state}
          look={look}
          onEntity={showEntity}
          onView={(to) => {
            closeRail();
            state.show(to);
          }}
        />
      </Rail>
      <main className="kl-light-work">
        <QuestionBar state={state} onNext={next} />
        {isReading && (
          <OpenReading reading={reading} overview={overview} onClose={() => setReading(null)} onPick={pick} />
        )}
        {!isReading && view === 'board' && (
          <div className="kl-light-middle">
            <Toolbar
              look={look}
              change={change}
              shown={items.length}
              all={overview?.[look.entity].length ?? 0}
            />
            {overview && (
              <Items
                ref={board}
                investigated={overview.investigation?.primaryAssumption?.id ?? null}
                onPick={pick}
                {...{ lanes, items, look, picked }}
              />
            )}
          </div>
        )}
        {!isReading && view !== 'board' && <OtherView state={state} />}
        <LoopStrip
          overview={overview}
          look={view === 'board' ? look : null}
          onStop={({ look: to }) => showEntity(to.entity, to)}
        />
      </main>
      <Rail side="end" name="Details" isOpen={rail === 'inspector'} onClose={closeRail}>
        <Inspector
          {...{ state, picked, reading }}
          onRead={(one) => {
            // Choosing the reading that is already open closes it.
            setReading(reading === one ? null : one);
            closeRail();
          }}
        />
      </Rail>
      {isSearching && (
        <Palette
          overview={overview}
          onClose={() => setSearching(false)}
          onView={state.show}
          onRecord={(entity, id) => {
            // The filters of this entity are emptied, as they could hide the record that was just
            // found. The order matters: showEntity closes the rail and pick then opens the
            // inspector, so the last call wins.
            showEntity(entity, { filters: { ...look.filters, [entity]: [] } });
            pick(id);
          }}
        />
      )}
    </div>
  );
}

/** The history, or the moves. What waits for the person's word on the company stands above its history. */
function OtherView({ state }: { state: ConsoleState }): ReactNode {
  const { companyId, overview, view, moves, unread, reviewFilter, setReviewFilter, again } = state;
  const describing = useAction(
    'describe company',
    async (text: string) => {
      // The company is certain here, because without one the form isn't drawn. The record is read
      // again only after the save has succeeded; a failure skips that and shows the message.
      await kl.describe(companyId!, text);
      await again();
    },
    'That did not save. Try again.',
  );
  // Stands before the early return, since hooks have to run in the same order on each render.
  const [page, hasMore] = useHasMore(`${companyId} ${view}`);
  if (!companyId) return null;
  const kind = overview?.nextAction?.kind;
  const isWaiting = kind === 'review_understanding';
  // The next step asks for a confirmation, yet no move that could be read still waits for one, so
  // it must be sought among the unread. With one belief that can't be read, moves is empty,
  // `every` is true and unread is 1, which makes this true.
  const isStuck = kind === 'confirm_beliefs' && unread > 0 && moves.every(({ confirmedAt }) => confirmedAt);
  return (
    <div className="kl-light-middle">
      <div ref={page} className={`kl-light-page${hasMore ? ' kl-light-hasmore' : ''}`}>
        <h2>{view === 'history' ? 'History' : 'Moves'}</h2>
        {view === 'review' && isStuck && <UnreadMoves count={unread} onAgain={() => void again()} />}
        {view === 'history' ? (
          <HistoryView company={companyId} revision={state.revision}>
            {isWaiting && overview?.snapshot && (
              <section aria-label="What it takes you to be">
                <Understanding
                  statements={overview.snapshot.statements}
                  busy={describing.isBusy}
                  onDescribe={describing.run}
                />
                {describing.failure && <p role="alert">{describing.failure}</p>}
              </section>
            )}
          </HistoryView>
        ) : (
          <ReviewView
            company={companyId}
            moves={moves}
            filter={reviewFilter}
            onFilter={setReviewFilter}
            onConfirmed={again}
          />
        )}
      </div>
    </div>
  );
}
