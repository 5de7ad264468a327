// Attempts to make something, by the create flow. Whatever the AI was given to make has one, and around these are those who gave up
// before. What happened in a run is only worked out when somebody looks at it.
import type { CreateFlowEvent } from '#shared/service/create-runs.ts';
import { chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, dayAt, eventDays, inOrder } from '../event-days.ts';
import type { Generation } from '../events.ts';
import { generations } from '../generations.ts';
import type { CreateRun } from '../product-events.ts';
import { visits } from '../visits.ts';
import { doerOf } from './doer.ts';
import { givenUpAt, versionAt } from './releases.ts';

const SECOND_MS = 1000;
/** Where nobody has asked for anything by a create flow. */
const WITHOUT: ReadonlySet<string> = new Set(['editor', 'chat_file', 'unknown']);
/** Its first question is a hard one: so many times more give up there. */
const WEAK = { kind: 'form', times: 2.6 };

/**
 * Each generation from a create flow gives one run that was handed over, and serves as the pattern
 * for those given up before that: they take its kind and door, but neither its person nor its
 * time.
 */
export const createRuns = eventDays<CreateRun>((day) => {
  const made = generations.on(day).filter(({ door }) => !WITHOUT.has(door));
  const there = visits.on(day);
  const given = made.map(givenRun);
  const left = made.flatMap((run, index) => {
    const next = chancesOf('gives up', day.date, index);
    const share = givenUpAt(run.at) * (run.kind === WEAK.kind ? WEAK.times : 1);
    // The fraction of the share becomes a chance: 1.3 gives one run in 70 of 100 cases and two in
    // the other 30.
    return Array.from({ length: Math.floor(share + next()) }, (_, time) => {
      // Whoever gives up is somebody who was there that day, at a moment within their visit. This
      // needs at least one visit on such a day.
      const visit = there[Math.floor(next() * there.length)]!;
      const at = Math.floor(visit.at + next() * (visit.endedAt - visit.at));
      return leftRun(`run-${day.date}-${index}-${time}`, run, visit.person, at, next);
    });
  });
  // A visit can last past midnight. A run that would begin after it is dropped, because
  // `runEventsOf` looks for a run on the day that its id names.
  return inOrder([...given, ...left.filter(({ at }) => at < day.from + DAY_MS)]);
});

/** What of a run was told, in order. Null when there was no such run. */
export function runEventsOf(id: string, now: number): CreateFlowEvent[] | null {
  // The id carries its day, so only that day has to be searched. Without a date the time is NaN,
  // the comparison below is false, and the answer is null.
  const date = /\d{4}-\d\d-\d\d/.exec(id)?.[0];
  const time = Date.parse(date ?? '');
  // Both times are checked: the first keeps days to come from being worked out, the second hides a
  // run that begins later today.
  const run = time <= now && createRuns.on(dayAt(time)).find((one) => one.id === id && one.at <= now);
  // A run that is still going shows just what has happened so far.
  return run ? eventsOf(run).filter(({ at }) => at <= now) : null;
}

/** The generation's own beginning is that of the run: both are counted on the same day. */
function givenRun({ id, at, person, endedAt, status, kind, door }: Generation): CreateRun {
  const next = chancesOf('run', id);
  const isMade = status === 'COMPLETED';
  // It is drawn for every run but told only of a stopped one, as in "building:design". That way
  // the draws after it stay the same whatever the status.
  const step = pick(BUILD_STEPS, next());
  return {
    ...runOf(`run-${id.slice('gen-'.length)}`, person, at, kind, door, next),
    endedAt: endedAt + Math.floor(next() * 9 * SECOND_MS),
    outcome: isMade ? 'completed' : status === 'FAILED' ? 'failed' : 'abandoned',
    step: isMade ? 'result' : status === 'FAILED' ? 'notice' : 'viewers',
    hasAnswered: true,
    isHandedOver: true,
    generation: id,
    leftAt: isMade ? null : `building:${status === 'FAILED' ? 'failed' : step}`,
    after: isMade ? AFTER.filter(([, share]) => next() < share).map(([what]) => what) : [],
  };
}

/**
 * It goes on with the caller's `next` rather than a sequence of its own, so the number of draws
 * made here also shapes the runs left after it for the same generation.
 */
function leftRun(
  id: string,
  { kind, door }: Generation,
  person: string,
  at: number,
  next: () => number,
): CreateRun {
  const run = runOf(id, person, at, kind, door, next);
  // Seven in ten forms end at the questions straight away, and the rest go by the table. In the
  // app that makes 0.7 + 0.3 × 0.74, or about 92 in 100.
  const isWeak = kind === WEAK.kind && next() < 0.7;
  const questions = run.entry === 'chat' ? 'chat_questions' : 'questions';
  const others = run.entry === 'chat' ? LEFT_IN_CHAT : LEFT_IN_APP;
  // The mode is asked first, and only a doc can have one: six in ten of those end at its setup,
  // the others by the table.
  const leftAt = run.mode && next() < 0.6 ? 'cowrite_setup' : isWeak ? questions : pick(others, next());
  // These two places come after the questions, so the run has seen the "analyze" card. At all
  // others the step stays null.
  const hasAnswered = leftAt === 'building:start' || leftAt === 'cowrite_setup';
  return {
    ...run,
    endedAt: at + Math.floor((6 + next() ** 2 * 180) * SECOND_MS),
    outcome: 'abandoned',
    step: hasAnswered ? 'analyze' : null,
    hasAnswered,
    isHandedOver: false,
    generation: null,
    leftAt,
    after: [],
  };
}

/**
 * What only the end of a run decides is left out, so that the compiler makes `givenRun` and
 * `leftRun` each fill it in.
 */
type Begun = Omit<
  CreateRun,
  'endedAt' | 'outcome' | 'step' | 'hasAnswered' | 'isHandedOver' | 'generation' | 'leftAt' | 'after'
>;

function runOf(id: string, person: string, at: number, kind: string, door: string, next: () => number): Begun {
  // Up to eight digits in base 36, filled up with zeros in front: 35 becomes "0000000z".
  const cs = Math.floor(next() * 36 ** 8).toString(36);
  // Doors other than the chat and the feed all count as the menu. The fourth power keeps the lag
  // given to `versionAt` small as a rule: a draw of 0.5 gives 0.3125.
  return {
    id,
    at,
    ...doerOf(person),
    cs: cs.padStart(8, '0'),
    flow: FLOWS[kind] ?? 'ai-create',
    entry: door === 'chat' || door === 'feed' ? door : 'menu',
    kind,
    mode: kind === 'doc' && next() < 0.22 ? 'vyr' : null,
    version: versionAt(at, next() ** 4 * 5),
  };
}

/**
 * A kind that is missing here gets "ai-create" in `runOf`.
 */
const FLOWS: Record<string, string> = {
  deck: 'deck-ai',
  doc: 'doc-ai',
  sheet: 'sheet-ai',
  page: 'webpage-ai',
  form: 'form-ai',
  image: 'image-ai',
  infographic: 'infographic-ai',
  explainer: 'video-ai',
};
/** Where a build was when somebody stopped it. */
const BUILD_STEPS = [
  ['plan', 24],
  ['design', 31],
  ['write', 38],
  ['pictures', 7],
] as const;
const LEFT_IN_CHAT = [
  ['chat_questions', 52],
  ['chat_answer', 34],
  ['building:start', 14],
] as const;
const LEFT_IN_APP = [
  ['questions', 74],
  ['building:start', 26],
] as const;
/** The program tells of nothing else. */
const AFTER = [['preview_exit', 0.71]] as const;

/**
 * First come the events without times, in the order they happen, then the times, and the numbers
 * last. All of it follows from the run and its id, so asking again tells the same, and
 * `runEventsOf` cuts off what is still to come.
 */
function eventsOf(run: CreateRun): CreateFlowEvent[] {
  const { id, at, endedAt, outcome, step, hasAnswered, isHandedOver, after } = run;
  const next = chancesOf('run events', id);
  // With no known end, everything falls on the beginning.
  const end = endedAt ?? at;
  const told: Omit<CreateFlowEvent, 'seq' | 'at'>[] = [];
  const act = (kind: string, detail: object, on: string | null) =>
    told.push({ type: 'action', kind, payload: { v: 1, step: on, ...detail } });
  const show = (kind: string, op = 'open') => told.push({ type: 'card', kind, payload: { v: 1, op } });

  for (let count = Math.floor(next() * 3); count > 0; count--)
    act('attach', { source: 'file', ext: next() < 0.6 ? 'pdf' : 'png', bytes: Math.floor(next() * 4e6) }, null);
  for (let count = 1 + Math.floor(next() * 6); count > 0; count--)
    act('intake_option_toggle', { question: Math.ceil(next() * 3), on: next() < 0.8 }, null);
  if (hasAnswered) {
    act('intake_answers', { answered: 1 + Math.floor(next() * 3), chars: Math.floor(next() * 240) }, null);
    show('analyze');
    for (let count = Math.floor(next() * 4); count > 0; count--)
      act('chip_toggle', { chip: Math.ceil(next() * 5), on: next() < 0.6 }, 'analyze');
  }
  // The "analyze" card has to close before the viewers open, and only a run that was handed over
  // gets that far.
  if (isHandedOver) {
    show('analyze', 'close');
    show('viewers');
    const looks = ['template_select', 'template_colour', 'template_font', 'gallery_more', 'design_reuse'];
    for (let count = Math.floor(next() * 12); count > 0; count--)
      act(looks[Math.floor(next() * looks.length)]!, { index: Math.floor(next() * 12) }, 'viewers');
  }
  if (outcome === 'failed') show('notice');
  if (outcome === 'abandoned' && isHandedOver) act('stop', {}, 'viewers');
  const reason = { completed: 'done', failed: 'stream-failed', abandoned: isHandedOver ? 'stop' : 'cancel' };
  // This must stay the last one pushed, because the times below give the last event the run's end.
  // The outcome must be known by now.
  told.push({ type: 'end', kind: outcome!, payload: { v: 1, step, reason: reason[outcome!] } });

  // People think about some things longer than about others. The last one is the end.
  const waits = told.map(() => 0.05 + next() ** 3);
  // Each event comes once its part of the sum has passed. With waits of 0.05, 0.15 and 0.3 in a
  // run of 100 seconds, they come at 10, 40 and 100 seconds. The 0.05 in each wait keeps the sum
  // above zero.
  const all = waits.reduce((sum, wait) => sum + wait, 0);
  let waited = 0;
  const during = told.map((event, index) => {
    waited += waits[index]!;
    return { ...event, at: index === told.length - 1 ? end : Math.floor(at + ((end - at) * waited) / all) };
  });
  // These follow the end 14 seconds apart, so "end" isn't always the last event of a run.
  const later = after.map((kind, index) => ({
    type: 'action' as const,
    kind,
    payload: { v: 1, step: null, after: true },
    at: end + (index + 1) * 14 * SECOND_MS,
  }));
  // Numbered from 1 only now that both parts are joined, so the numbers follow the times.
  return [...during, ...later].map((event, index) => ({ ...event, seq: index + 1 }));
}
