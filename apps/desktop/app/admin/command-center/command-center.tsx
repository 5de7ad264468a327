// The staff's first screen: whether the service is well, what isn't, and what waits for them.
import type { ReactNode } from 'react';
import { type ServiceOverview, type Severity, WINDOWS } from '#shared/service/admin/command-center.ts';
import { formatDateTime } from '../../core/words/dates.ts';
import { detectLocale } from '../../core/words/translate.ts';
import { openSection } from '../frame/open-section.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Panel, Pill } from '../kit/pieces.tsx';
import { enumCodec, idCodec, useUrlState } from '../requests/url-state.ts';
import { IssueChip, LiveIndicator, SevBadge } from './badges.tsx';
import './command-center.css';
import { shortAge } from '../kit/numbers.ts';
import { PollFreshness } from './freshness.tsx';
import { IssueGroupsPanel } from './issue-groups.tsx';
import { useNudgedFetch } from './nudged-fetch.ts';
import { SysAdminUserTimeline } from './person-timeline.tsx';
import {
  criticalPathsOverallSeverity,
  pathAlerts,
  TONE_OF,
  tileAlerts,
  tilesOverallSeverity,
} from './severity.ts';
import { type ActiveAlert, useStickyAlerts } from './sticky-alerts.ts';
import { THRESHOLDS } from './thresholds.ts';
import { HealthTiles, PathStats, scopeBadgeTitle } from './tiles.tsx';
import { TriageRow } from './triage.tsx';
import { useOperatorsRoom } from './use-operators-room.ts';

/**
 * Answers with a `ServiceOverview`, which feeds the alerts, both panels and the incidents; the
 * issue groups and a person's timeline have routes and polls of their own.
 */
const OVERVIEW = '/api/v1/sys-admin/command-center/overview';
const WINDOW = enumCodec(WINDOWS, '1h');
const PUSHED = { push: true };
/**
 * Has a word for each `Severity`, so `WORD[severity]` stops compiling once a severity is added
 * without one.
 */
const WORD = { ok: 'well', warn: 'look at it', err: 'in trouble' } as const;

/**
 * One `signal` nudges the overview, the triage row, the issue groups and the timeline alike, each
 * of which fetches for itself. The `person` in the URL decides which of two screens shows: this
 * one or that person's timeline.
 */
export function SysAdminCommandCenter(): ReactNode {
  const { connected, signal } = useOperatorsRoom();
  const polled = useNudgedFetch<ServiceOverview>(OVERVIEW, THRESHOLDS.OVERVIEW_POLL_MS, signal);
  const { data: overview, error } = polled;
  const [window, setWindow] = useUrlState('window', WINDOW);
  const [person, setPerson] = useUrlState('person', idCodec, PUSHED);
  // Opens a timeline with an id and closes it with null. `keepKeyboard` has to run before the
  // person changes and the function it returns after, so the order of these three lines matters.
  const show = (id: string | null): void => {
    const keyboardStays = keepKeyboard();
    setPerson(id);
    keyboardStays();
  };
  // Made anew in each render from the last answer. The ids of the two lists don't overlap, which
  // the alerts rely on: they count and key by id. Without an answer the list is empty, which isn't
  // the same as calm, so `isCalm` below asks for an overview too.
  const candidates = overview ? [...tileAlerts(overview), ...pathAlerts(overview.paths)] : [];
  // Stands above the early return because hooks must run in the same order in each render. It also
  // means that streaks go on being counted while a timeline is open, and alerts keep their
  // beginning when somebody comes back.
  const alerts = useStickyAlerts(candidates, overview);

  if (person) {
    // The key makes a new component for another person, so the busy state of one account's button
    // never carries over to the next.
    return <SysAdminUserTimeline key={person} person={person} signal={signal} onClose={() => show(null)} />;
  }
  // These come straight from the last answer, not from the sticky alerts: a panel can say "in
  // trouble" one answer before the alert appears in the list. Without an overview both are "ok",
  // but the panels aren't drawn then.
  const [health, paths] = [tilesOverallSeverity(overview), criticalPathsOverallSeverity(overview?.paths)];
  // "Well" is no word for a service that has stopped to answer.
  const stateOf = (severity: Severity): ReactNode =>
    error ? <Pill>not known now</Pill> : <Pill tone={TONE_OF[severity]}>{WORD[severity]}</Pill>;
  return (
    <div className="cc-section">
      <header className="cc-head">
        <h1>Command center</h1>
        <LiveIndicator connected={connected} />
        <PollFreshness polled={polled} />
      </header>
      {/* Alerts come and go by themselves: what is pressed most stands above them, and doesn’t move. */}
      <TriageRow openSection={(section) => openSection(`/sys-admin/${section}`)} signal={signal} />
      <Alerts
        alerts={alerts}
        isCalm={overview !== undefined && candidates.length === 0}
        isUnanswered={error !== null}
      />
      {!overview && <p className="cc-none">{error ? `No answer yet: ${error}` : 'Loading…'}</p>}
      {overview && (
        <>
          <Panel title="Health" actions={stateOf(health)}>
            <HealthTiles overview={overview} />
          </Panel>
          <Panel
            title="What people need most"
            subtitle="Of the last 15 minutes"
            actions={
              <>
                <Pill subtle title={scopeBadgeTitle(overview.scope)}>
                  {overview.scope.isFleetWide ? 'all pods' : 'one pod'}
                </Pill>
                {stateOf(paths)}
              </>
            }
          >
            <PathStats paths={overview.paths} />
          </Panel>
        </>
      )}
      <div className="cc-windows" role="group" aria-label="Issues of the last">
        {WINDOWS.map((one) => (
          <IssueChip key={one} label={one} active={one === window} onClick={() => setWindow(one)} />
        ))}
      </div>
      <IssueGroupsPanel window={window} openPerson={show} signal={signal} />
      {overview && <Incidents incidents={overview.incidents} />}
    </div>
  );
}

/**
 * Three cases leave the list without a line: no answer yet, or candidates that are there for the
 * first time and so haven't become alerts. In the second case "No alerts" would already be wrong,
 * so nothing is said until the next answer.
 */
interface AlertsProps {
  alerts: readonly ActiveAlert[];
  /** The last answer gives no reason for one. */
  isCalm: boolean;
  /**
   * Turns "No alerts" into a warning, since a calm answer from before says nothing about now.
   * Alerts that are active stay listed beside it, and without any overview the paragraph below the
   * list tells of the failure instead.
   */
  isUnanswered: boolean;
}

/** They come by themselves, so they are said, too. The first ones take a place that is there already: nothing below moves. */
function Alerts({ alerts, isCalm, isUnanswered }: AlertsProps): ReactNode {
  // The `ul` is there even when empty, because screen readers announce changes inside a live
  // region that exists already. The running age is hidden from them, or each new minute could be
  // read out again.
  return (
    <ul className="cc-alerts" aria-live="polite" aria-label="Alerts">
      {isCalm && !isUnanswered && <li data-severity="ok">No alerts</li>}
      {isCalm && isUnanswered && (
        <li data-severity="warn">
          <b>The service doesn’t answer: how it is now isn’t known</b>
        </li>
      )}
      {alerts.map(({ id, severity, detail, since }) => (
        <li key={id} data-severity={severity}>
          <b>{detail}</b>
          <small aria-hidden="true">for {shortAge((Date.now() - since) / 1000)}</small>
        </li>
      ))}
    </ul>
  );
}

/**
 * `to` is null while an incident lasts: its badge isn't muted then and no duration is given.
 * Otherwise the difference in milliseconds becomes seconds for `shortAge`, so 10:00 to 10:05 hands
 * it 300.
 */
function Incidents({ incidents }: Pick<ServiceOverview, 'incidents'>): ReactNode {
  const locale = detectLocale();
  return (
    <Panel title="Incidents" subtitle="The latest of the last 24 hours" pad={false}>
      {incidents.length === 0 && <p className="cc-none">There was none.</p>}
      <ul className="cc-incidents">
        {incidents.map(({ id, code, title, from, to }) => (
          <li key={id}>
            <SevBadge code={code} muted={to !== null} />
            <b>{title}</b>
            <small>
              {formatDateTime(from, locale)}
              {to ? `, for ${shortAge((Date.parse(to) - Date.parse(from)) / 1000)}` : ', still going on'}
            </small>
          </li>
        ))}
      </ul>
    </Panel>
  );
}
