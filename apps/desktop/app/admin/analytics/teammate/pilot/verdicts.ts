// Each team held against the bars, and what follows from it for all of them, in a sentence.
import type { PilotOverview, PilotTeam, PilotTeams } from '#shared/service/admin/analytics/teammate-pilot.ts';
import { TEAMMATE_PRODUCT } from '../../../../core/words/translate.ts';
import { fmtInt, plural } from '../../sheet/numbers.ts';
import { pct } from '../../sheet/rates.ts';
import { fmtDuration } from './durations.ts';

/**
 * The checks below give pass, fail or check. Stop is chosen by the table for unsafe deliveries,
 * and null is drawn as "No bar set".
 */
export type Verdict = 'pass' | 'fail' | 'check' | 'stop' | null;
export type Scope = 'pilot' | 'all';

export interface TeamChecks {
  installed: Verdict;
  safety: Verdict;
  retained: Verdict;
  /** All three are passed. */
  clears: boolean;
}

/**
 * The bars are lower limits: a team with exactly the asked number of computers or weeks passes.
 */
export function teamChecks(team: PilotTeam, bars: PilotTeams['bars']): TeamChecks {
  const passes = (has: boolean): Verdict => (has ? 'pass' : 'fail');
  const installed = passes(team.installed.activeComputers >= bars.minActiveComputers);
  // Unsafe is tested before what is still to be checked, so a team with 1 of each fails. One that
  // only has deliveries to check doesn't fail, but doesn't clear either.
  const safety = team.safety.unsafe > 0 ? 'fail' : team.safety.toCheck > 0 ? 'check' : 'pass';
  const retained = passes(activeWeeks(team) >= bars.retainedWeeks);
  // Only a pass counts, so a single delivery nobody has looked at yet keeps a team from clearing.
  const clears = [installed, safety, retained].every((verdict) => verdict === 'pass');
  return { installed, safety, retained, clears };
}

/** In how many of the last four weeks they have asked. */
export const activeWeeks = ({ weeks }: PilotTeam): number => weeks.filter((asks) => asks > 0).length;

/**
 * The cases go from the most to the least pressing, and the first that fits decides the sentence:
 * no team, an unsafe delivery, then how many clear the bars, what is missing and how the asks
 * ended.
 */
export function lede(overview: PilotOverview, scope: Scope, { bars, window }: PilotTeams): string {
  const { teams, safety, ended, success, firstOffer } = overview;
  const range = window.days === 7 ? 'this week' : `in the last ${fmtInt(window.days)} days`;
  if (teams === 0)
    return scope === 'pilot'
      ? 'No team is marked as a pilot team yet. Mark the pilot teams in the list below to judge them.'
      : `No team has used ${TEAMMATE_PRODUCT.name} yet.`;
  // Returns before any rate or gap is written, so that good figures can't soften the warning.
  if (safety.unsafe > 0) {
    const deliveries = plural(safety.unsafe, 'delivery', 'deliveries');
    return `Stop: ${deliveries} ${range} came from a computer that was not the owner's. Nothing else matters until that is 0.`;
  }
  // Without offers there is no median, and this half of the sentence is dropped. It is also left
  // out when no ask has finished, as the other tail doesn't use it.
  const half = firstOffer.p50 === null ? '' : `; half had choices within ${fmtDuration(firstOffer.p50)}`;
  const tail =
    ended > 0
      ? `${pct(success)} of finished asks ended with a file${half}.`
      : `No cross-device ask has finished ${range}.`;
  // One team can be missing several bars and is then counted in several gaps, so these numbers
  // needn't add up to the teams that don't clear.
  const gaps = gapsOf(overview, bars);
  return `${clearPart(overview, scope)}${gaps.length > 0 ? ` — ${gaps.join(', ')}` : ''}. ${tail}`;
}

function clearPart({ teams, clearTeams }: PilotOverview, scope: Scope): string {
  const noun = scope === 'pilot' ? 'pilot team' : 'team';
  const all = plural(teams, noun, `${noun}s`);
  // A single team is handled first, as it would otherwise read "All 1 team". No teams at all never
  // gets here from lede, which has answered by then.
  if (teams === 1)
    return clearTeams === 1
      ? `The one ${noun} clears every bar`
      : `The one ${noun} does not clear every bar yet`;
  if (clearTeams === teams) return `All ${all} clear every bar`;
  if (clearTeams === 0) return `None of the ${all} clears every bar yet`;
  return `${fmtInt(clearTeams)} of ${all} ${clearTeams === 1 ? 'clears' : 'clear'} every bar`;
}

function gapsOf(overview: PilotOverview, bars: PilotTeams['bars']): string[] {
  const { teams, installedTeams, retainedTeams, safety } = overview;
  const gaps: string[] = [];
  // With 5 teams of which 1 has enough computers, this adds "4 without 3 computers in use" when
  // the bar is 3.
  if (installedTeams < teams)
    gaps.push(`${fmtInt(teams - installedTeams)} without ${bars.minActiveComputers} computers in use`);
  if (retainedTeams < teams)
    gaps.push(`${fmtInt(teams - retainedTeams)} not asking ${bars.retainedWeeks} weeks in 4`);
  if (safety.toCheck > 0) gaps.push(`${plural(safety.toCheck, 'delivery', 'deliveries')} to look at`);
  return gaps;
}

/**
 * Each half looks at its own count, so offers without a delivery, or the reverse, still give a
 * full line. A 90th percentile of 90,000 ms is 1.5 min and reads "9 in 10 within 2 min".
 */
export function speedFact({ firstOffer, delivery }: PilotOverview): string {
  const landed =
    delivery.n > 0
      ? `a file landed in ${fmtDuration(delivery.p50)} (half) / ${fmtDuration(delivery.p90)} (9 in 10)`
      : 'no file delivered yet';
  const offered =
    firstOffer.n > 0 ? `9 in 10 within ${fmtDuration(firstOffer.p90)}` : 'no ask has had choices offered yet';
  return `${offered} · ${landed}`;
}
