// What happened in one run, event by event.
import { memo, type ReactNode, type RefObject, startTransition, useEffect, useRef, useState } from 'react';
import type { RunReplay } from '#shared/service/admin/analytics/create-flows.ts';
import type { CreateFlowEvent } from '#shared/service/create-runs.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { flaggedName } from '../../countries/names.ts';
import { fmtSec } from '../../generation/durations.ts';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { Card } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { useFigures } from '../sheet/read-figures.ts';
import { eventLine } from './event-line.ts';
import { ENTRY_LABEL, flowLabel, OUTCOME_COLOR, outcomeLabel } from './flow-words.ts';
import { leftAtLabel } from './leave-labels.ts';
import { runTime } from './run-list.tsx';

/**
 * Shows one run. OpenRun reads it by its key and puts the card around it, RunView gives the facts
 * and then the events, and an event opens to its payload when pressed. A failure hides the run,
 * and an answer without a run brings up Unknown instead. Events are drawn in batches, so a long
 * run is on the screen before all its lines are. The element that opened the replay is kept by the
 * page, which lets the focus go back there on closing.
 */
export interface OpenRunProps {
  /** A run's id or its create session. */
  runKey: string;
  /** The row that it was opened by: the keyboard goes to the replay, and back once that is closed. */
  openedFrom: RefObject<HTMLElement | null>;
  onClose(): void;
}

export function OpenRun({ runKey, openedFrom, onClose }: OpenRunProps): ReactNode {
  const { answer, failure, isBusy, again } = useFigures(
    'analytics/create-flows/run',
    new URLSearchParams({ key: runKey }).toString(),
  );
  // The div has a tabIndex of -1, so it can be focused from code without becoming a stop for the
  // Tab key.
  const place = useRef<HTMLDivElement>(null);
  // The ref object stays the same, so this runs on mounting and not on later draws. The page keys
  // OpenRun by the run, so picking another row mounts it anew and moves the focus again.
  useEffect(() => {
    if (openedFrom.current) place.current?.focus();
  }, [openedFrom]);
  const close = (): void => {
    onClose();
    openedFrom.current?.focus();
  };
  // Only a run that was found and hasn't ended can have news. Without an answer or a run the chain
  // gives undefined, which isn't null, so the button stays away.
  const actions = (
    <>
      {answer?.run?.outcome === null && (
        <Button look="outline" busy={isBusy} onClick={() => void again()}>
          See what’s new
        </Button>
      )}
      <Button look="outline" onClick={close}>
        Close
      </Button>
    </>
  );
  return (
    <div ref={place} className="cf-replay" tabIndex={-1}>
      <Card title="Replay" actions={actions} wide>
        <Unread failure={failure} again={again} />
        {!answer && isBusy && <Skeleton h={240} r={10} />}
        {answer &&
          !failure &&
          (answer.run ? <RunView key={answer.run.id} {...answer} run={answer.run} /> : <Unknown />)}
      </Card>
    </div>
  );
}

const Unknown = (): ReactNode => (
  <p className="sh-empty">
    Nobody knows such a run. The service keeps the newest ones only, and those that were never sent can’t be
    found.
  </p>
);

const SENDER_LABEL = { person: 'An account', guest: 'A guest', team: 'Our team' };

interface RunViewProps {
  run: NonNullable<RunReplay['run']>;
  events: readonly CreateFlowEvent[];
}

export function RunView({ run, events }: RunViewProps): ReactNode {
  const { id, cs, flow, entry, startedAt, endedAt, outcome, leftAt, sender, country, version } = run;
  // In milliseconds, like the `at` of the events, so that one can be taken from the other.
  const start = Date.parse(startedAt);
  const drawn = useDrawnSoon(events.length);
  return (
    <>
      <dl className="cf-facts">
        <Fact name="Flow" value={flowLabel(flow)} />
        <Fact name="Begun" value={runTime(startedAt)} />
        <Fact name="Where" value={labelFor(ENTRY_LABEL, entry)} />
        <Fact name="Ended" value={outcomeLabel(outcome)} />
        {leftAt && <Fact name="Left at" value={leftAtLabel(leftAt)} />}
        {endedAt && <Fact name="Took" value={fmtSec(Math.round((Date.parse(endedAt) - start) / 1000))} />}
        <Fact name="By" value={SENDER_LABEL[sender]} />
        <Fact name="Country" value={country ? flaggedName(country) : 'Unknown'} />
        <Fact name="Version" value={version ?? 'Unknown'} />
        <Fact name="cs" value={cs ?? '—'} />
        <Fact name="Run" value={id} />
      </dl>
      {events.length === 0 && <p className="sh-empty">Nothing was told of it yet.</p>}
      <ol className="cf-events">
        {events.slice(0, drawn).map((event) => (
          <EventRow key={event.seq} event={event} start={start} />
        ))}
      </ol>
    </>
  );
}

/**
 * How many events the first draw has, and below it how many each later pass adds.
 */
const AT_ONCE = 80;
const EACH_TIME = 250;

/** A run may have thousands of events: those in view are there at once, and the others follow while nothing else waits. */
function useDrawnSoon(count: number): number {
  const [drawn, setDrawn] = useState(AT_ONCE);
  // Each pass changes `drawn` and so sets off the next, until the count is reached: 600 events go
  // 80, 330, 580, 830. Going past the end does no harm, since slice stops at the last event. If
  // the count grows later, the effect runs again and goes on from there.
  useEffect(() => {
    if (drawn < count) startTransition(() => setDrawn(drawn + EACH_TIME));
  }, [drawn, count]);
  return drawn;
}

function Fact({ name, value }: { name: string; value: string }): ReactNode {
  return (
    <div>
      <dt>{name}</dt>
      <dd title={value}>{value}</dd>
    </div>
  );
}

/** Only the one that is pressed is drawn anew. */
const EventRow = memo(function EventRow({
  event,
  start,
}: {
  event: CreateFlowEvent;
  /**
   * A number and not a Date, so memo finds it equal from one batch to the next and can skip the
   * rows already drawn.
   */
  start: number;
}): ReactNode {
  // Belongs to the row, whose key is the event's seq, so it stays open while further batches are
  // added below.
  const [isOpen, setOpen] = useState(false);
  const { label, detail } = eventLine(event);
  // Whole seconds, rounded down: 2900 ms after the start shows as 2. An event stamped before the
  // start shows as 0 and not as a negative time.
  const since = Math.max(0, Math.floor((event.at - start) / 1000));
  return (
    <li>
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <span>+{fmtSec(since)}</span>
        <b style={{ color: colorOf(event) }}>{label}</b>
        <span>{detail}</span>
      </button>
      {isOpen && event.payload && <pre>{JSON.stringify(event.payload, null, 2)}</pre>}
    </li>
  );
});

function colorOf({ type, kind }: CreateFlowEvent): string | undefined {
  // The kind of an end event is looked up as an outcome. Asking for an own key keeps a word such
  // as “toString” from finding what the object inherits.
  if (type === 'end') return Object.hasOwn(OUTCOME_COLOR, kind) ? OUTCOME_COLOR[kind] : undefined;
  // Undefined sets no colour, so a card's label keeps that of the text around it.
  return type === 'action' ? SERIES_COLORS[4] : undefined;
}
