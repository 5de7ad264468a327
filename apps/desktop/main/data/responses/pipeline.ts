// Reads a page's answers in steps, each of which makes them tell more. A step that fails is left out: rather a simpler list than
// none.
import type { AnswerGrading } from '#shared/responses/grading.ts';

export interface ResponseRow {
  id: string;
  data: Record<string, unknown>;
  isTest: boolean;
  submitterUserId: string | null;
  submitterUserDisplayName: string | null;
  /** The browser of somebody without an account. */
  submitterCookieId: string | null;
  createdAt: Date;
  datasetId: string;
  /** By question, how answers in own words are marked. */
  grades?: Record<string, AnswerGrading>;
  /** How it is known who answered; absent when it isn't. */
  identityMethod?: string;
  verifiedEmail?: string | null;
}

export interface ReadResult {
  rows: ResponseRow[];
  meta: Record<string, unknown>;
  [added: string]: unknown;
}

export interface PipelineContext {
  dataset: { id: string; schemaContract: string | null; kind: string; queryEngine: string };
  [added: string]: unknown;
}

export interface ResponseProcessor {
  name: string;
  /** Lower ones run first. */
  order: number;
  appliesTo(context: PipelineContext): boolean;
  /**
   * Should return a new result instead of altering the given one: when a step throws, the pipeline
   * goes on with the very object it passed in, so half-made changes would stay in it.
   */
  process(context: PipelineContext, result: ReadResult): ReadResult | Promise<ReadResult>;
}

export interface PipelineLogger {
  debug(line: string): void;
  warn(line: string): void;
  error(line: string): void;
  isLevelEnabled(level: 'debug'): boolean;
}

export class ProcessorPipeline {
  readonly #processors: readonly ResponseProcessor[];
  readonly #label: string;
  readonly logger: PipelineLogger;

  constructor(processors: readonly ResponseProcessor[], logger: PipelineLogger, label = 'pipeline') {
    this.#processors = processors;
    this.#label = label;
    this.logger = logger;
  }

  async run(context: PipelineContext, seed: ReadResult): Promise<ReadResult> {
    // Which steps take part is settled here, before the first one runs, so what a step adds to the
    // result can't switch a later one on or off.
    const active = this.#active(context);
    if (this.logger.isLevelEnabled('debug')) {
      const { id, schemaContract } = context.dataset;
      const names = active.map(({ name }) => name).join(', ');
      this.logger.debug(
        `[${this.#label}] ds=${id.slice(0, 8)} contract=${schemaContract ?? '-'} active=[${names}]`,
      );
    }
    let result = seed;
    // One after another, since each step works on what the one before it returned. With no active
    // steps the seed itself comes back.
    for (const processor of active) result = await this.safeProcess(processor, context, result);
    return result;
  }

  /**
   * Asks appliesTo anew, so a step that throws there is warned about again with each call.
   */
  activeNames(context: PipelineContext): string[] {
    return this.#active(context).map(({ name }) => name);
  }

  /**
   * A step that can't tell whether it applies counts as not applying, and run never calls its
   * process.
   */
  safeApplies(processor: ResponseProcessor, context: PipelineContext): boolean {
    try {
      return processor.appliesTo(context);
    } catch (error) {
      const why = messageOf(error).slice(0, 160);
      this.logger.warn(`[${this.#label}] appliesTo threw in "${processor.name}" — skipping: ${why}`);
      return false;
    }
  }

  async safeProcess(
    processor: ResponseProcessor,
    context: PipelineContext,
    result: ReadResult,
  ): Promise<ReadResult> {
    try {
      // The await matters: without it a rejected promise would leave this try unnoticed and end
      // the whole run, instead of falling back to the result so far.
      return await processor.process(context, result);
    } catch (error) {
      const why = messageOf(error).slice(0, 200);
      this.logger.error(`[${this.#label}] processor "${processor.name}" failed — skipping: ${why}`);
      return result;
    }
  }

  #active(context: PipelineContext): ResponseProcessor[] {
    // filter makes a new array, so sorting it leaves the list from the constructor alone. The sort
    // is stable: steps of equal order run as they were given.
    return this.#processors
      .filter((processor) => this.safeApplies(processor, context))
      .sort((a, b) => a.order - b.order);
  }
}

/**
 * Anything can be thrown, not just an Error, so other values are turned into text.
 */
function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
