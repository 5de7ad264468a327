// Writes along with a person on this computer: it answers the questions that the editor asks at the caret, with the same
// events as the service, and remembers which elements the person takes.
import { AC_CALL } from '#shared/device-ai/routing/call-ids.ts';
import { type DeviceCallId, routingManifest } from '#shared/device-ai/routing/manifest.ts';
import { withoutTagSigns } from '#shared/device-ai/words/clean-text.ts';
import { climbs } from '#shared/files/drive-path.ts';
import { elementKind, elementKindFromWord } from '#shared/page/making/element-kinds.ts';
import { SECTION_ID, type WriterAsk } from '#shared/page/making/writer-ask.ts';
import { MemoryKeyValueStore } from '../../local-api/reading/memory-kv.ts';
import { LX_CACHE_BOUNDARY, type PromptVars } from '../../page-writing/prompts/template-syntax.ts';
import { type HabitCounts, KeyValueHabits } from '../../page-writing/suggestions/habits.ts';
import {
  readSuggestion,
  readSuggestionJson,
  type SuggestionRead,
} from '../../page-writing/suggestions/read-suggestion.ts';
import { normalizeWriterInput, type WriterInput } from '../../page-writing/writer/writer-input.ts';
import {
  buildTextWriterRequest,
  buildWriterRequest,
  type WriterOptions,
  wantedBy,
} from '../../page-writing/writer/writer-request.ts';
import { AskFailure, askModel } from '../jobs/ask-model.ts';
import { type JobMetric, reportMetric } from '../jobs/job-metric.ts';
import type { DeviceRouteContext } from '../registry.ts';
import { errorShape, streamedRoute } from '../routes/streamed-route.ts';
import type { DeviceRoutes, DeviceTaskTools } from '../routes/task-tools.ts';
import type { PooledSession } from '../sessions/session-types.ts';
import { type AskedRequest, askedMode, cleanAsked, PLAN_SCHEMA, plannedLine } from './asked-blocks.ts';
import { readContext, type SuggestContext, SuggestContexts } from './contexts.ts';
import {
  type FinalEvent,
  finalOf,
  finishSuggestion,
  nothingBecause,
  type SuggestionFacts,
  typedWord,
} from './finish-suggestion.ts';
import { formFirst, type WrittenSuggestion, writeSuggestion } from './writer-job.ts';

/**
 * The body of a request as it arrived. Nothing has checked its fields, so each method tests or
 * cuts what it reads before it uses it.
 */
type Body = Record<string, unknown>;
type Asked = Pick<DeviceRouteContext, 'owner' | 'signal'>;
/**
 * Partial events carry text and mode, and the final one carries done. A stream sends any number of
 * partials and then one final event, which holds either a suggestion or the reason why there is
 * none.
 */
type Send = (event: FinalEvent | { text: string; mode: string }) => void;
type AnswerFormat = 'json' | 'prefill';

const LOCAL_PERSON = 'local';
const OUTCOMES = ['accepted', 'passed', 'dismissed'] as const;
/**
 * The share of the text around the caret that is left for the next try. With three writings, 1000
 * characters become 600 and then 360.
 */
const WINDOW_KEEP = 0.6;
const MOST_WRITINGS = 3;
/**
 * Counted on the finished text. It holds for partials only: a final suggestion may be shorter.
 */
const MIN_PARTIAL = 8;
/**
 * Counted from the first piece that the model writes, not from the ask, because the timer starts
 * with that piece. Words written to an instruction get "asked", and elements and boxes get
 * "block".
 */
const DEADLINE_MS = { word: 3000, sentence: 6000, box: 6000, block: 15_000, asked: 60_000 } as const;

export interface DeviceSuggestOptions {
  /** How the model answers: as JSON, or going on from an opened tag. With both, the first one is used. */
  formats?: readonly AnswerFormat[];
  now?: () => number;
  observe?: (metric: JobMetric) => void;
}

/**
 * One instance serves the three routes, because the contextId that the first route gives is looked
 * up by the other two. When the person leaves, the contexts are dropped, and a later ask with an
 * old id is answered as expired.
 */
export function suggestRoutes(tools: DeviceTaskTools): DeviceRoutes {
  const suggest = new DeviceSuggest(tools);
  tools.onPersonLeft(() => suggest.clear());
  return {
    '/ai/doc-autocomplete/context': async (body, asked) => ({
      status: 200,
      body: JSON.stringify({ contextId: await suggest.context(body, asked) }),
    }),
    '/ai/doc-autocomplete/outcome': async (body, asked) => ({
      status: 200,
      body: JSON.stringify(await suggest.outcome(body, asked)),
    }),
    '/ai/doc-autocomplete/stream': streamedRoute((body, send, asked) => suggest.stream(body, send, asked), {
      log: tools.log,
      line: '[ai-device] stream failed',
      event: nothingBecause('error'),
    }),
  };
}

export class DeviceSuggest {
  readonly #tools: DeviceTaskTools;
  readonly #formats: readonly AnswerFormat[];
  readonly #observe: DeviceSuggestOptions['observe'];
  readonly #contexts: SuggestContexts;
  readonly #habits: KeyValueHabits;

  constructor(tools: DeviceTaskTools, { formats = ['json'], now, observe }: DeviceSuggestOptions = {}) {
    this.#tools = tools;
    this.#formats = formats;
    this.#observe = observe;
    this.#contexts = new SuggestContexts(now);
    this.#habits = new KeyValueHabits(new MemoryKeyValueStore(), tools.log);
  }

  /** Reads what is to be known of a page before it is asked about, and gives the name that the asks call it by. */
  async context(body: Body, { owner }: Asked): Promise<string> {
    const { manager, pageContext } = this.#tools;
    const pagePath = typeof body.pagePath === 'string' ? body.pagePath : '';
    // A path that climbs gets no reader, so pageContext isn't called with it. The length of the
    // system prompt is measured in the first format, since that is the one in which text is
    // written.
    const context = await readContext(body, {
      owner,
      reader: climbs(pagePath) ? null : pageContext(owner, pagePath),
      systemChars: this.prompt('autocomplete/writer', { json: this.#formats[0] === 'json' }).length,
      countTokens: (text) => manager.countTokens(text),
    });
    const id = this.#contexts.keep(context);
    // Not awaited, so the id goes back before the model has read the page. Warming is only a head
    // start: if it fails, that is logged and the asks work without it.
    void this.warm(context).catch((error) =>
      this.#tools.log.warn(`[ai-device] warming failed ${errorShape(error)}`),
    );
    return id;
  }

  clear(): void {
    this.#contexts.clear();
  }

  prompt(name: string, vars?: PromptVars): string {
    return this.#tools.prompts.build(name, vars);
  }

  /** The page is read while the person still thinks, so that the first ask only needs the lines at the caret. */
  async warm(context: SuggestContext): Promise<void> {
    const { pool } = this.#tools;
    // Sorted backwards by name, so "prefill" is warmed before "json" whatever order the options
    // had. The sorted copy matters: the first entry of the field itself decides how the model
    // answers.
    for (const format of this.#formats.toSorted((a, b) => b.localeCompare(a))) {
      const system = this.prompt('autocomplete/writer', { json: format === 'json' });
      const session = await this.#session(context, system);
      if (!session) continue;
      // Only the stable part is set here; the window is set by each ask. The session is unclaimed
      // straight after, as no job follows.
      pool.set(session, 'stable', context.stableText ?? context.stable);
      pool.unclaim(session);
    }
  }

  /**
   * Counts one reaction to an offered element. The page comes from the kept context, not from the
   * body, so an outcome without a live context of the same owner is refused.
   */
  async outcome(body: Body, { owner }: Asked): Promise<{ ok: boolean }> {
    const { log } = this.#tools;
    const context = this.#contexts.get(body.contextId, owner);
    if (!context) {
      log.warn('[ai-device] outcome denied reason=no-context');
      return { ok: false };
    }
    // Cut before the lookup, so that a body of any length costs little. What gets recorded is the
    // kind that the lookup gives back, not the word that was sent.
    const kind = elementKind(String(body.kind ?? '').slice(0, 24))?.kind;
    const outcome = OUTCOMES.find((known) => known === body.outcome);
    const section = String(body.section ?? '').slice(0, 13);
    // All three have to be known before anything is counted, since habitsLine later turns these
    // counts into a line for the model.
    if (!kind || !outcome || !SECTION_ID.test(section)) return { ok: false };
    try {
      await this.#habits.record(LOCAL_PERSON, context.pagePath, kind, outcome, section);
      return { ok: true };
    } catch {
      log.warn('[ai-device] outcome record failed');
      return { ok: false };
    }
  }

  /**
   * Tries the ways of answering in order: an element planned from an instruction, then an asked
   * element or boxes, then plain text at the caret. The first that applies ends the stream with
   * its own final event.
   */
  async stream(body: Body, send: Send, asked: Asked): Promise<void> {
    this.#tools.keystroke();
    const ask = body as WriterAsk;
    const context = this.#contexts.get(body.contextId, asked.owner);
    if (!context) return send(nothingBecause('expired'));
    const instruction = typeof ask.instruction === 'string' ? ask.instruction.trim() : '';
    // An ask that already names an element or boxes needs no plan. If the plan comes back empty,
    // the instruction goes on to the text writer below.
    if (instruction && !ask.element && !ask.boxes) {
      const line = await this.#plan(instruction, context, asked);
      if (line) return send({ done: true, suggestion: line, mode: 'block', block: true });
      // A stopped ask also comes back from the plan as an empty line. Without this check the
      // writer would start for somebody who no longer waits.
      if (asked.signal.aborted) return send(nothingBecause('empty'));
    }
    if (wantedBy(ask) !== 'text') return this.#writeAsked(context, ask, send, asked);

    // Habits only help the model to choose, so when they can't be read the ask goes on with none.
    const counts = await this.#habits.counts(LOCAL_PERSON).catch((): HabitCounts => new Map());
    let input = normalizeWriterInput(context, ask, habitsLine(counts));
    // An instruction is reason enough to ask, even on an empty page. Without one, the model is
    // spared when there is too little before the caret.
    if (!instruction && !isWorthAsking(input)) return send(nothingBecause('empty', input.mode));
    // False from the writer means only that the text was too much for the model, and each round
    // then goes on with less of it. Any other ending has already sent its final event, so the loop
    // must stop there.
    for (let writing = 1; writing <= MOST_WRITINGS; writing++) {
      if (await this.#writeText(context, ask, input, send, asked)) return;
      input = narrower(input);
    }
    this.#tools.log.warn(`[ai-device] too_large ctx=${String(body.contextId).slice(0, 8)}`);
    send(nothingBecause('error', input.mode));
  }

  /** False when it was too much for the model. */
  async #writeText(
    context: SuggestContext,
    ask: WriterAsk,
    input: WriterInput,
    send: Send,
    { signal }: Asked,
  ): Promise<boolean> {
    const { manager, pool, log } = this.#tools;
    const isJson = this.#formats[0] === 'json';
    const options: WriterOptions = {
      prepared: input,
      answerPrefill: !isJson,
      prompt: (...of) => this.prompt(...of),
    };
    // Built twice, because the route depends on the call and the call is known only from a built
    // request. The first result gives nothing but its callId; the second is the one that is run.
    const { callId } = buildTextWriterRequest(context, ask, options);
    const route = routingManifest.calls[callId as DeviceCallId].device;
    const request = buildTextWriterRequest(context, ask, { ...options, route });
    const { mode, answerSchema: schema, segments, words, opened, system, maxTokens, temperature } = request;
    const session = await this.#session(context, system);
    if (!session) {
      send(nothingBecause('error', mode));
      return true;
    }
    // Both revisions go with the job, so the two parts have to be set before anything runs on the
    // session.
    const rev = {
      stable: pool.set(session, 'stable', segments.stable),
      window: pool.set(session, 'window', segments.window),
    };
    // With a schema, the form is chosen in a short job of its own, and the answer's beginning up
    // to the text comes back. Without one, the request's own opening is used.
    const prefill = schema ? await formFirst(manager, session, { schema, rev, temperature }, signal) : opened;
    // Null means that the page was too long already for the first job. The session is given back
    // before the caller tries again with a narrower window.
    if (prefill === null) {
      pool.unclaim(session);
      return false;
    }
    const facts: SuggestionFacts = {
      input,
      words,
      opened: '',
      json: request.json,
      text0: segments.stable,
      datasets: context.datasets,
    };
    // Only word mode hands on the begun word, which the grammar then makes the text start with.
    // The stop tag is for answers without a schema, since a schema's grammar ends the answer by
    // itself.
    const written = await writeSuggestion(
      manager,
      session,
      {
        rev,
        maxTokens,
        temperature,
        schema,
        prefill,
        ...(mode === 'word' && { typed: typedWord(input.before) }),
        ...(!schema && { stop: ['</suggestion>'] }),
        deadlineMs: DEADLINE_MS[input.instruction ? 'asked' : mode],
        read: schema ? readSuggestionJson : readSuggestion,
        partialOf: (reading) => partialOf(reading, facts),
      },
      (text) => send({ text, mode }),
      signal,
    );
    // This comes before the test for size, because a job rejected as too large leaves by the next
    // line and its session has to be given back as well.
    if (written.rejected) pool.unclaim(session);
    if (written.tooLarge) return false;
    if (written.rejected) log.info(`[ai-device] job rejected reason=${written.rejected}`);
    // Sent only once it is clear that no further try follows, so that one ask never gets two final
    // events.
    send(finalOf(written.reading, facts, written));
    this.#report(callId, mode, written);
    return true;
  }

  /**
   * Writes an element or boxes that were asked for outright. Unlike the text writer it has one
   * try: a page that is too long ends in an error event instead of a narrower window.
   */
  async #writeAsked(context: SuggestContext, ask: WriterAsk, send: Send, { signal }: Asked): Promise<void> {
    const { manager, pool } = this.#tools;
    // Boxes come first, then an element with a rank, and any other element is described.
    const callId =
      wantedBy(ask) === 'boxes'
        ? AC_CALL.nextBlockBoxes
        : ask.element?.rank
          ? AC_CALL.smartIdeas
          : AC_CALL.describe;
    const options = {
      route: routingManifest.calls[callId].device,
      answerPrefill: true,
      prompt: (name: string, vars?: PromptVars) => this.prompt(name, vars),
    };
    const request = buildWriterRequest(context, ask, options) as AskedRequest;
    const { system, content, prefill, maxTokens, temperature } = request;
    const mode = askedMode(request, ask);
    const session = await this.#session(context, system);
    if (!session) return send(nothingBecause('error', mode));
    // The part before the boundary is set as stable and the part after it as the window. Without a
    // boundary the whole content is stable and the window is empty.
    const [stable = '', window = ''] = content.split(LX_CACHE_BOUNDARY);
    const { datasets } = context;
    // Used for partials and for the end alike. Only an answer that wasn't cut is cleaned as whole.
    const clean = (raw: string, isWhole: boolean) => cleanAsked(raw, request, ask, { datasets, isWhole });
    const written = await writeSuggestion(
      manager,
      session,
      {
        rev: { stable: pool.set(session, 'stable', stable), window: pool.set(session, 'window', window) },
        maxTokens,
        temperature,
        prefill,
        deadlineMs: DEADLINE_MS.block,
        // Never done, so the reading can't end the job early. The model's own end, the token
        // limit, the deadline or the person's signal ends it, and whether it was cut is then told
        // by the job's status.
        read: (text) => ({ form: 'text', text, done: false }),
        partialOf: ({ text }) => clean(text, false),
      },
      (text) => send({ text, mode }),
      signal,
    );
    if (written.rejected) pool.unclaim(session);
    const suggestion = written.raw && clean(written.raw, !written.cut);
    // An error is reported only when the job failed without a word. Text that the cleaning left
    // nothing of counts as empty.
    if (suggestion) send({ done: true, suggestion, mode });
    else send(nothingBecause(written.failed && !written.raw ? 'error' : 'empty', mode));
    this.#report(callId, mode, written);
  }

  /** The element that an instruction asks for, as a line; empty when it asks for words. */
  async #plan(
    instruction: string,
    { pagePath, datasets }: SuggestContext,
    { owner, signal }: Asked,
  ): Promise<string> {
    const began = performance.now();
    let line = '';
    try {
      // A small job with a schema and at most 90 tokens, as its answer holds up the writing. Only
      // the first 300 characters of the instruction are shown to the model.
      const answer = await askModel(this.#tools, {
        role: 'classify',
        key: `plan ${pagePath}`,
        owner,
        signal,
        schema: PLAN_SCHEMA,
        system: this.prompt('autocomplete/plan'),
        maxTokens: 90,
        temperature: 0.1,
        task: `<instruction>${withoutTagSigns(instruction.slice(0, 300))}</instruction>`,
      });
      line = plannedLine(answer, datasets);
    } catch (error) {
      // A failed plan isn't a failed ask: the line stays empty, and the instruction is answered
      // with words.
      const shape = error instanceof AskFailure ? error.code : errorShape(error);
      this.#tools.log.warn(`[ai-device] plan failed ${shape}`);
    }
    // Only for the log. The second word of the line is its kind, so "::: chart sales by month"
    // gives "chart"; a word that isn't known is logged as "block".
    const plan = line ? (elementKindFromWord(line.split(/\s+/)[1] ?? '')?.kind ?? 'block') : 'text';
    this.#tools.log.info(`[ai-device] instruction plan=${plan} ms=${Math.round(performance.now() - began)}`);
    return line;
  }

  /**
   * Warming and asking both come through here. They meet in the same session only when page, owner
   * and the prompt's variant agree, so a change to the system prompt in one place has to be made
   * in the other.
   */
  #session({ pagePath, owner }: SuggestContext, system: string): Promise<PooledSession | undefined> {
    const { pool, prompts } = this.#tools;
    const variant = prompts.variantOf(system);
    return pool.get({ role: 'suggest', variant, key: `page:${pagePath}`, priority: 'fg', owner });
  }

  /**
   * A job that the model didn't take has no usage, so its numbers are reported as zero and its
   * status as "rejected".
   */
  #report(callId: string, mode: string, { done, rejected, reading, ...times }: WrittenSuggestion): void {
    // The writer cancels a job itself once the answer is whole. Such a cancelled job is therefore
    // reported as "ok", and only one that stopped halfway stays "cancelled".
    const isWhole = reading.done || reading.form === 'none';
    const { firstPartialMs, firstSentenceMs } = times;
    reportMetric(
      this.#tools.log,
      {
        endpoint: 'suggest',
        callId,
        mode,
        firstPartialMs,
        firstSentenceMs,
        status: done ? (done.status === 'cancelled' && isWhole ? 'ok' : done.status) : 'rejected',
        ...((done?.error ?? rejected) && { error: done?.error ?? rejected }),
        readTokens: done?.usage.readTokens ?? 0,
        cachedTokens: done?.usage.cachedTokens ?? 0,
        writeTokens: done?.usage.writeTokens ?? 0,
        firstReleaseMs: done?.usage.firstReleaseMs ?? null,
        totalMs: done?.usage.totalMs ?? 0,
        staleStable: done?.staleStable ?? false,
      },
      this.#observe,
    );
  }
}

/** Only whole words, and only of what goes on at the caret. */
function partialOf(reading: SuggestionRead, facts: SuggestionFacts): string {
  // A rewrite, a lookup or a form not yet known shows nothing on the way, since only the final
  // event can say what it is.
  if (reading.form !== 'text' && reading.form !== 'blocks') return '';
  // The last run of letters may still be growing, so it is dropped first: "from the old pi" is
  // finished as "from the old ".
  const text = finishSuggestion(reading.text.replace(/\S*$/, ''), reading, facts);
  return text.length >= MIN_PARTIAL ? text : '';
}

/**
 * Word mode needs two letters or digits right at the caret, so "fe" is asked about and "f" isn't.
 * Sentence mode needs just one anywhere before it. A forced ask and a box need none.
 */
function isWorthAsking({ before, mode, forced }: WriterInput): boolean {
  if (forced || mode === 'box') return true;
  return mode === 'word' ? /[\p{L}\p{N}]{2}$/u.test(before) : /[\p{L}\p{N}]/u.test(before);
}

/**
 * Cuts away what lies farthest from the caret: the text before it keeps its end, the text after it
 * and the next part keep their beginning.
 */
function narrower(input: WriterInput): WriterInput {
  const keep = (text: string) => Math.floor(text.length * WINDOW_KEEP);
  const { before, after, next } = input;
  return {
    ...input,
    before: before.slice(before.length - keep(before)),
    after: after.slice(0, keep(after)),
    next: next.slice(0, keep(next)),
  };
}

/** Which elements the person mostly takes, and which they mostly leave. */
export function habitsLine(counts: HabitCounts): string {
  // A kind can be in neither list. Accepted 3 times and left twice, it is taken, as 3 is more than
  // 2; accepted twice and left twice, it isn't named; left 3 times and never accepted, it is left.
  const taken: string[] = [];
  const left: string[] = [];
  for (const [kind, { accepted, passed, dismissed }] of counts) {
    if (accepted >= 2 && accepted > passed + dismissed) taken.push(kind);
    else if (passed + dismissed >= 3 && accepted === 0) left.push(kind);
  }
  // An empty list gives 0, which the filter drops, so without clear habits the line is empty.
  return [taken.length && `takes: ${taken.join(', ')}`, left.length && `leaves: ${left.join(', ')}`]
    .filter(Boolean)
    .join('; ');
}
