// Plays the whole of a quiz without its class: made-up people answer it, their answers are marked and analysed, and a page is made
// that teaches again what they missed. The engine only leads from step to step; its host does everything else.
import { followJob } from '../../core/service/follow-job.ts';
import type { Translate } from '../../core/words/translate.ts';

/** 0 answers, 1 results, 2 analysis, 3 the new page. */
export type LoopStep = 0 | 1 | 2 | 3;

export const ALL_STEPS: readonly LoopStep[] = [0, 1, 2, 3];
/**
 * Both the number of people asked for and the mark against which `stepAssessment` decides that
 * answers are missing.
 */
export const AUTO_LOOP_RESPONDENTS = 12;
/**
 * Waited after each save, so twelve people take at least 1.8 seconds.
 */
export const BULK_PACE_MS = 150;
/**
 * When this runs out the run goes on with what has been graded, whereas running out of
 * `ANALYSIS_WAIT_MS` fails it.
 */
export const GRADING_WAIT_MS = 60_000;
export const GRADING_POLL_MS = 2000;
export const ANALYSIS_WAIT_MS = 120_000;
export const ANALYSIS_POLL_MS = 2000;

export interface LoopHost {
  t: Translate;
  log?(message: string, detail: unknown): void;
  inspect(): Promise<InspectedPage>;
  /** People's answers, each as the page's source would hold them. There may be fewer than were asked for. */
  cohortEntries(html: string, size: number, lang: string, signal: AbortSignal): Promise<object[]>;
  /**
   * An `error` given here for the first entry becomes the error of the run, so it should be a code
   * that the screen has a text for.
   */
  saveEntry(alias: string, entry: object, writeKey: string): Promise<{ ok: boolean; error?: string }>;
  openConsole(): Promise<void>;
  gradingProgress(): Promise<GradingProgress>;
  readReceiptFigures(): Promise<ReceiptFigures>;
  openAnalysisTab(): Promise<void>;
  analysisPrompt(): string | Promise<string>;
  /** Answers the run's id. */
  runAnalysis(prompt: string): Promise<{ runId: string }>;
  analysisStatus(runId: string): Promise<{ status: string; markdown?: string }>;
  createPages(report: string): Promise<{ started: boolean; name?: string }>;
}

export interface InspectedPage {
  alias: string | null;
  writeKey: string | null;
  html: string;
  lang: string;
  noRuntime: boolean;
}

/**
 * A total of 0 is taken as nothing to wait for.
 */
export interface GradingProgress {
  graded: number;
  total: number;
}

export interface ReceiptFigures {
  submitted?: number;
  avgPercent?: number;
  /** Says which question was missed most. */
  weakest?: string;
}

/** What a run has achieved. */
export interface LoopReceipt extends ReceiptFigures {
  stepsDone: number[];
  /** Fewer people have answered than were wanted: true when there weren't more, false when some answers weren't taken. */
  openAnswersMissing?: boolean;
  graded?: { done: number; total: number };
  analysisRunId?: string;
  createdPage?: string;
}

export type LoopEvent =
  | { type: 'step'; i: number }
  | { type: 'beat'; i: number; label: string; done: number; total: number }
  | { type: 'end'; completed: boolean; receipt: LoopReceipt; error?: string };

/**
 * The steps hand results on through the instance: `stepAnalysis` leaves the run's id in `receipt`,
 * and `stepNewPage` reads it there. A step reports failure by throwing a short code, which
 * `execute` turns into the `error` of the end event. When stopped, a step may simply return.
 */
export class AutoLoopEngine {
  readonly host: LoopHost;
  readonly #hear: (event: LoopEvent) => void;
  running = false;
  /** Whoever stops a run sets this and fires `abort`, as `stop` does. */
  aborted = false;
  abort = new AbortController();
  /**
   * Replaced at the start of a run, so nothing carries over from the one before.
   */
  receipt: LoopReceipt = { stepsDone: [] };
  alias: string | null = null;
  writeKey: string | null = null;

  constructor(host: LoopHost, hear: (event: LoopEvent) => void = () => {}) {
    this.host = host;
    this.#hear = hear;
  }

  /** Never fails: how the run went is told by its last event. One run at a time; another wish meanwhile does nothing. */
  async execute(steps: readonly LoopStep[]): Promise<void> {
    // Checked and set before the first await, so two calls in a row can't both get through.
    if (this.running) return;
    this.running = true;
    this.aborted = false;
    // An aborted controller can't be used again, so each run needs a new one.
    this.abort = new AbortController();
    this.receipt = { stepsDone: [] };
    let error: string | undefined;
    try {
      for (const i of steps) {
        if (this.aborted) break;
        this.#hear({ type: 'step', i });
        await this.runStep(i);
        // A step that returned early because of a stop isn't counted as done.
        if (!this.aborted) this.receipt.stepsDone.push(i);
      }
    } catch (failure) {
      // What breaks off because the run was stopped is no failure.
      if (!this.aborted) {
        error = failure instanceof Error ? failure.message : String(failure);
        this.host.log?.('[autoloop] run failed', error);
      }
    }
    // Cleared before the end event goes out, so that a listener already finds the engine free.
    this.running = false;
    // A copy, list included, so that what the listener keeps is apart from the engine's own
    // receipt.
    const receipt = { ...this.receipt, stepsDone: [...this.receipt.stepsDone] };
    this.#hear({ type: 'end', completed: !this.aborted && error === undefined, receipt, error });
  }

  stop(): void {
    if (!this.running) return;
    // Set before the signal fires: whatever rejects because of the abort must find the flag
    // already true, or `execute` would report it as a failure.
    this.aborted = true;
    this.abort.abort();
  }

  runStep(i: LoopStep): Promise<void> {
    // The methods are looked up by step number, so their order here must match `LoopStep`. Taken
    // out of the array they lose their `this`, hence `call`.
    return [this.stepAssessment, this.stepResults, this.stepAnalysis, this.stepNewPage][i]!.call(this);
  }

  async stepAssessment(): Promise<void> {
    const { host } = this;
    this.#beat(0, 'reading', 0, 0);
    const { alias, writeKey, html, lang, noRuntime } = await host.inspect();
    Object.assign(this, { alias, writeKey });
    if (noRuntime) throw new Error('no-runtime');
    if (!alias || !writeKey) throw new Error('no-write-source');

    this.#beat(0, 'writing', 0, 0);
    const entries = await host.cohortEntries(html, AUTO_LOOP_RESPONDENTS, lang, this.abort.signal);
    // Comes before the check for an empty list, so that a stopped run doesn't end as `no-entries`.
    if (this.aborted) return;
    if (entries.length === 0) throw new Error('no-entries');

    let done = 0;
    // If the very first save is refused, the run ends with that reason. Later refusals merely
    // aren't counted: of 12 entries with one refused later on, `done` ends at 11.
    for (const [place, entry] of entries.entries()) {
      if (this.aborted) break;
      const { ok, error } = await host.saveEntry(alias, entry, writeKey);
      if (ok) done++;
      else if (place === 0) throw new Error(error || 'save-failed');
      this.#beat(0, 'submitted', done, entries.length);
      await this.#pause(BULK_PACE_MS);
    }
    this.receipt.submitted = done;
    // Ten entries that are all saved give true, since fewer than 12 came. Twelve entries with 11
    // saved give false. With 12 saved the field stays unset.
    if (done < AUTO_LOOP_RESPONDENTS) this.receipt.openAnswersMissing = entries.length < AUTO_LOOP_RESPONDENTS;
  }

  async stepResults(): Promise<void> {
    const { host, receipt } = this;
    this.#beat(1, 'opening', 0, 1);
    await host.openConsole();
    const deadline = Date.now() + GRADING_WAIT_MS;
    let last: GradingProgress = { graded: 0, total: 0 };
    // True or undefined, never false, since its result is passed on as the answer of `hear`, where
    // undefined means to keep asking.
    const isLate = () => Date.now() >= deadline || undefined;
    await followJob({
      everyMs: GRADING_POLL_MS,
      signal: this.abort.signal,
      ask: () => host.gradingProgress(),
      hear: (read) => {
        last = read;
        // 12 of 12 ends the wait at once. 7 of 12 reports a beat and waits on, until the deadline
        // has passed.
        if (read.total === 0 || read.graded >= read.total) return true;
        this.#beat(1, 'grading', read.graded, read.total);
        return isLate();
      },
      missed: isLate,
    });
    if (this.aborted) return;
    // `last` holds the latest reading even if time ran out, so the receipt may say 7 of 12.
    if (last.total > 0) receipt.graded = { done: last.graded, total: last.total };
    // Figures that can't be read don't fail the step; the receipt keeps what it had.
    const { submitted, avgPercent, weakest } = await host
      .readReceiptFigures()
      .catch((): ReceiptFigures => ({}));
    // Replaces the count of saves from the first step with the one the screen shows.
    if (typeof submitted === 'number') receipt.submitted = submitted;
    if (typeof avgPercent === 'number') receipt.avgPercent = avgPercent;
    if (weakest) receipt.weakest = weakest;
    this.#beat(1, 'resultsReady', 1, 1);
  }

  async stepAnalysis(): Promise<void> {
    const { host } = this;
    this.#beat(2, 'openingAnalysis', 0, 1);
    await host.openAnalysisTab();
    if (this.aborted) return;
    this.#beat(2, 'asking', 0, 1);
    const { runId } = await host.runAnalysis(await host.analysisPrompt());
    this.receipt.analysisRunId = runId;
    const deadline = Date.now() + ANALYSIS_WAIT_MS;
    const end = await followJob({
      everyMs: ANALYSIS_POLL_MS,
      signal: this.abort.signal,
      // A status that can't be fetched counts as unknown, so one failed request doesn't end the
      // wait; the deadline still does.
      ask: () => host.analysisStatus(runId).catch(() => ({ status: 'unknown' })),
      hear: ({ status }) => {
        if (status === 'done' || status === 'failed') return status;
        this.#beat(2, 'analysing', 0, 1);
        return Date.now() >= deadline ? 'timeout' : undefined;
      },
    });
    // Without an `end` the wait was broken off, and the step returns without a word. The other
    // outcomes become `analysis-failed` or `analysis-timeout`.
    if (end === 'done') this.#beat(2, 'analysisDone', 1, 1);
    else if (end) throw new Error(`analysis-${end}`);
  }

  async stepNewPage(): Promise<void> {
    const { host, receipt } = this;
    this.#beat(3, 'grounding', 0, 1);
    // The id comes from the same run's receipt, so a run of step 3 alone ends here.
    if (!receipt.analysisRunId) throw new Error('no-analysis');
    // Asked once more because `stepAnalysis` keeps the status but not the text. A report of
    // nothing but white space counts as not ready.
    const { status, markdown = '' } = await host.analysisStatus(receipt.analysisRunId);
    if (status !== 'done' || !markdown.trim()) throw new Error('analysis-not-ready');
    this.#beat(3, 'building', 0, 1);
    const { started, name } = await host.createPages(markdown);
    if (!started) throw new Error('create-pages-failed');
    if (name) receipt.createdPage = name;
    this.#beat(3, 'built', 1, 1);
  }

  /**
   * `beat` is the last part of a translation key, so a new name needs a text under
   * `autoLoop.beat`.
   */
  #beat(i: number, beat: string, done: number, total: number): void {
    this.#hear({ type: 'beat', i, label: this.host.t(`autoLoop.beat.${beat}`, { done, total }), done, total });
  }

  /** Ends early when the run is stopped. */
  #pause(ms: number): Promise<void> {
    const { signal } = this.abort;
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, ms);
      const end = (): void => {
        clearTimeout(timer);
        resolve();
      };
      // A signal that has already fired doesn't call listeners added afterwards, so this case is
      // settled by hand.
      if (signal.aborted) end();
      else signal.addEventListener('abort', end, { once: true });
    });
  }
}
