// The server's log of the last day: what it has served, what the AI was asked, and which pages of the AI's were no good.
import type { LogLine, LogLineLevel, ServerLog } from '#shared/service/admin/machines.ts';
import { chanceOf } from '../history/chance-of.ts';
import type { Generation, History, ServedRequest } from '../history/events.ts';

/**
 * Turns a day of history into log lines: failed page checks, and unless only those are wanted,
 * served requests and AI calls too. Each source is mapped to the same short tuple, so that one
 * filter and one sort serve them all. Only the lines that are sent become objects with a written
 * time. Nothing is stored, so ids are built from the events themselves and stay the same from one
 * call to the next.
 */
const DAY_MS = 86_400_000;
const MOST_LINES = 500;

const ADDRESSES: Readonly<Record<ServedRequest['kind'], string>> = {
  save: 'PUT /api/v1/pages',
  submit: 'POST /api/v1/responses',
  'sign-in': 'POST /api/v1/auth/login',
  other: 'GET /api/v1/files',
};
const RULES = ['closing-tag', 'one-title', 'no-empty-section', 'known-blocks'];

interface Wanted {
  level: LogLineLevel | '';
  /** Letter case doesn't count. */
  text: string;
  /** Only pages of the AI's that were no good. */
  failuresOnly: boolean;
}

export function serverLog(history: History, now: number, { level, text, failuresOnly }: Wanted): ServerLog {
  const since = now - DAY_MS;
  // Reaches back a day more than the log, so that a request can still name a trouble that began
  // before the log does.
  const signatures = new Map(history.troubles(since - DAY_MS).map(({ id, signature }) => [id, signature]));
  const entries = [
    ...history.generations(since).flatMap((run) => failuresOf(run, now)),
    ...(failuresOnly
      ? []
      : [
          ...history.requests(since).map(served),
          ...history.aiCalls(since).map(({ id, at, callId, vendor, outcome, ms }): Entry => {
            const isWell = outcome === 'success';
            return [at, id, isWell ? 'debug' : 'warn', `[ai] ${callId} ${vendor} ${outcome} ${ms} ms`];
          }),
        ]),
  ];
  const words = text.toLowerCase();
  // `total` counts all that match, before the cut to 500.
  const found = entries
    .filter(([, , its, msg]) => (!level || its === level) && (!words || msg.toLowerCase().includes(words)))
    .sort(([a], [b]) => b - a);
  return { lines: found.slice(0, MOST_LINES).map(lineOf), total: found.length };

  function served(request: ServedRequest, index: number, all: readonly ServedRequest[]): Entry {
    const { at, kind, status, ms, trouble } = request;
    // 503 is an error, 404 a warning, 200 plain information.
    const its = status >= 500 ? 'error' : status >= 400 ? 'warn' : 'info';
    const why = trouble ? ` ${signatures.get(trouble) ?? ''}` : '';
    // A line keeps its name while others leave the log: somebody may be reading it.
    let place = 0;
    // Counts the requests just before this one with the same time: three at time 1000 end in 0, 1
    // and 2. This needs requests of one time to stand next to each other. The plain index would
    // shift as older requests leave the day.
    while (all[index - place - 1]?.at === at) place++;
    return [at, `request-${at}-${place}`, its, `${ADDRESSES[kind]} ${status} ${ms} ms${why}`];
  }
}

type Entry = [at: number, id: string, level: LogLineLevel, msg: string];

const lineOf = ([at, id, level, msg]: Entry): LogLine => ({ id, ts: new Date(at).toISOString(), level, msg });

/** One for each attempt but the one that went well. */
function failuresOf(run: Generation, now: number): Entry[] {
  // A run that failed for another reason has no lines at all.
  const isGivenUp = run.lastError?.startsWith('PAGE_INVALID') === true;
  if (run.status === 'FAILED' && !isGivenUp) return [];
  // With three attempts, a run that was given up has three lines, the last an error; one that went
  // well in the end has two warnings.
  const rounds = isGivenUp ? run.attempts : run.attempts - 1;
  return Array.from({ length: rounds }, (_, index): Entry => {
    // Spreads the attempts evenly over the run: three in 9000 ms end at 3000, 6000 and 9000. Those
    // still to come are filtered out below, so lines appear while a run goes on.
    const at = Math.floor(run.startedAt + ((run.endedAt - run.startedAt) * (index + 1)) / run.attempts);
    const rule = RULES[Math.floor(chanceOf('rule', run.id, index) * RULES.length)];
    const isLast = isGivenUp && index === rounds - 1;
    // Turns spaces into `%20`, so the path stays one word among fields parted by spaces.
    const file = encodeURI(run.pagePath);
    const fields = `file=${file} round=${index + 1} callId=${run.id} rules=[${rule}]`;
    const msg = `[validate-fail] chat.file-create ${fields}${isLast ? ' EXHAUSTED' : ''}`;
    return [at, `${run.id}-round-${index}`, isLast ? 'error' : 'warn', msg];
  }).filter(([at]) => at <= now);
}
