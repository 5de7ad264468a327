// What the service has asked of AI vendors: for what people have made, for pages that are looked through, and in between.
import { chancesOf, pick } from './chance-of.ts';
import { DAY_MS, eventDays, inOrder } from './event-days.ts';
import type { AiCall } from './events.ts';
import { generations } from './generations.ts';
import { gradings } from './gradings.ts';
import { costUsdOf } from './prices.ts';
import { createRuns } from './product/create-runs.ts';
import { troubleAt } from './troubles.ts';
import { verifications } from './verifications.ts';
import { visits } from './visits.ts';

/**
 * pick weighs each share against the sum of them all, so one can change without the others. Speech
 * never draws from here: call gives it a vendor of its own.
 */
const VENDORS = [
  ['local', 38],
  ['anthropic', 36],
  ['openai', 14],
  ['google', 12],
] as const;
const BETWEEN = [
  ['chat.reply', 50],
  ['chat.element-edit', 11],
  ['autocomplete.word', 11],
  ['page-intelligence.next-step', 3],
  ['page.title', 18],
  ['audio.speech', 7],
] as const;

export const aiCalls = eventDays<AiCall>((day) => {
  const made = generations.on(day).flatMap((run) => {
    // Seeded by the run's id, so a run gets the same calls whenever it is asked for. The draws are
    // taken in turn: one more in between changes all that follow it.
    const next = chancesOf('calls', run.id);
    const count = 2 + Math.floor(next() * 3);
    const lasts = run.endedAt - run.startedAt;
    return Array.from({ length: count }, (_, index) => {
      // Calls begin at even steps and last nine tenths of one, so those of a run don't overlap:
      // three calls in 90 seconds begin at 0, 30 and 60, and each takes 27.
      const at = Math.floor(run.startedAt + (lasts * index) / count);
      // The last one is what the run has failed by.
      const fails = run.status === 'FAILED' && index === count - 1;
      const callId = index === 0 ? 'page.plan' : 'chat.file-create';
      const about = { id: `${run.id}-call-${index}`, at, person: run.person, generation: run.id, callId };
      return call(about, Math.floor((lasts / count) * 0.9), fails, next);
    });
  });
  const between = visits.on(day).flatMap((visit) => {
    const next = chancesOf('small calls', visit.id);
    return Array.from({ length: Math.floor(next() * 4) }, (_, index) => {
      const at = Math.floor(visit.at + next() * (visit.endedAt - visit.at));
      const about = { id: `${visit.id}-call-${index}`, at, person: visit.person, generation: null };
      return call({ ...about, callId: pick(BETWEEN, next()) }, Math.floor(400 + next() * 6000), false, next);
    });
  });
  const repairs = verifications.on(day).flatMap(({ calls }) => calls);
  const seats = gradings.on(day).flatMap(({ answers }) => answers.flatMap((answer) => answer.seats));
  const pages = createRuns.on(day).filter(({ entry }) => entry === 'chat');
  const files = generations.on(day).filter(({ door }) => door === 'chat_file');
  const replies = [
    ...pages.map((run) => reply(run, 'page')),
    ...files.map((file) => reply(file, file.kind === 'chat_image' ? 'picture' : 'file')),
  ];
  // What begins after midnight is dropped, not handed on. eventDays joins the days one behind the
  // other and takes a day that is over as a whole, so a late call could stand behind earlier ones
  // of the next day.
  return inOrder(
    [...made, ...between, ...repairs, ...seats, ...replies].filter(({ at }) => at < day.from + DAY_MS),
  );

  /** In chat. It has come with something, so it can't have failed. */
  function reply(to: { id: string; at: number; person: string | null }, makes: AiCall['makes']): AiCall {
    const { id, at, person } = to;
    const next = chancesOf('reply', id);
    const about = { id: `${id}-reply`, at, person, generation: null, callId: 'chat.reply' };
    // call can draw a failure even when `fails` is false, so the trouble is taken off here and the
    // outcome is set anew below.
    const { trouble: _, ...answered } = call(about, Math.floor(700 + next() * 5000), false, next);
    return { ...answered, outcome: 'success', makes };
  }

  function call(
    about: Pick<AiCall, 'id' | 'at' | 'person' | 'generation' | 'callId'>,
    ms: number,
    fails: boolean,
    next: () => number,
  ): AiCall {
    const trouble = troubleAt(day, about.at, ['vendor']);
    const vendor = about.callId === 'audio.speech' ? 'elevenlabs' : pick(VENDORS, next());
    // A vendor's trouble spares `local` and hits six in ten of the others. Outside of a trouble
    // `&&` stops early and no chance is spent.
    const isHit = trouble !== undefined && vendor !== 'local' && next() < 0.6;
    const hasFailed = fails || isHit || next() < 0.004;
    // A rate limit needs both a hit and a 429 in the signature. A last call that fails only
    // because its run did is a plain error.
    const outcome = isHit && trouble.signature.includes('429') ? 'rate_limit' : hasFailed ? 'error' : 'success';
    // The answer grows with the time it took: 2400 ms make 240 tokens. A failed call has none, but
    // what was sent still goes into its cost.
    const [tokensIn, tokensOut] = [Math.floor(300 + next() * 9000), hasFailed ? 0 : Math.floor(40 + ms / 12)];
    return {
      ...about,
      vendor,
      outcome,
      fellBack: !hasFailed && next() < (trouble ? 0.5 : 0.02),
      ms,
      tokensIn,
      tokensOut,
      costUsd: costUsdOf(vendor, tokensIn, tokensOut),
      ...(isHit && { trouble: trouble.id }),
    };
  }
});
