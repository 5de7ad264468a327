// The making of an element at its placeholder, as a job on this computer. The AI on the device drives it; the editor follows
// it and puts the finished element into the page.
import { afterMove } from '#shared/files/drive-path.ts';
import { LocalPathError } from '#shared/files/local-key.ts';
import { isInTrash } from '#shared/files/trash-wrapper.ts';
import {
  DEVICE_ELEMENT_ERRORS,
  ELEMENT_CREATE_ROUTE,
  type ElementBeginAnswer,
  type ElementFinishAnswer,
  type ElementFinishBody,
  type ElementJobPayload,
  type ElementJobState,
} from '#shared/page/making/element-job.ts';
import type { LocalDatasets, MadeKeys } from '../../data/local-datasets.ts';
import {
  errorAnswer,
  json,
  type LocalApiAnswer,
  LocalHttpError,
  privateModeRefusal,
} from '../../local-api/answers.ts';
import { type ApiCall, decoded } from '../../local-api/api-call.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { captureDatasetName } from '../builders/capture-block.ts';
import { type LocalJob, LocalJobTable } from '../job-table.ts';
import { fixPageOffline } from '../mends/fix-page.ts';
import { deviceElementBegin } from './device-request.ts';
import { finishDeviceElement } from './finish-element.ts';
import { elementJobInput } from './job-input.ts';
import { elementJobState } from './job-state.ts';
import { isDeviceElementKind } from './schemas.ts';
import { extractElement } from './written-markup.ts';

export type ElementDatasets = Pick<LocalDatasets, 'wire' | 'dropDatasets'>;

export interface LocalElementCreateOptions {
  store: LocalStore;
  /** Without it quizzes and forms are made that keep no answers. */
  datasets?: ElementDatasets;
  log: (line: string) => void;
  now?: () => number;
  /** The language of whoever asks, for a page without words. */
  userLocale?: () => string | undefined;
}

type ElementJob = LocalJob<ElementJobPayload>;

export class LocalElementCreate {
  readonly #options: LocalElementCreateOptions;
  readonly #now: () => number;
  /**
   * Jobs live in this instance only, and another instance on the same store doesn't know their
   * ids.
   */
  readonly #jobs: LocalJobTable<ElementJobPayload>;
  /** What the quiz or form of a job has been given to keep its answers. */
  readonly #made = new Map<string, MadeKeys>();
  /** The last finish of each job: one follows the other. */
  readonly #finishing = new Map<string, Promise<unknown>>();

  constructor(options: LocalElementCreateOptions) {
    this.#options = options;
    this.#now = options.now ?? Date.now;
    this.#jobs = new LocalJobTable(this.#now);
    const moved = (from: string, to: string) => this.#follow(from, to);
    // Has the store report moves, so that a job still running goes along with its page.
    options.store.belongings.add({ name: 'elements', turn: 'first', moved });
  }

  /**
   * Null means that the call isn't answered here. The prefix is compared with a slash behind it,
   * so a route that merely starts with the same letters isn't taken.
   */
  async route(call: ApiCall): Promise<LocalApiAnswer | null> {
    const path = call.path.replace(/\/+$/, '');
    if (path !== ELEMENT_CREATE_ROUTE && !path.startsWith(`${ELEMENT_CREATE_ROUTE}/`)) return null;
    const segments = path.slice(ELEMENT_CREATE_ROUTE.length).split('/').slice(1).map(decoded);
    // The route itself leaves no segments, so first is undefined. With /abc/stop behind it, first
    // is abc and second is stop.
    const [first, second, third] = segments;
    const method = call.method.toUpperCase();
    if (first === undefined) return method === 'POST' ? privateModeRefusal() : null;
    try {
      if (first === 'device') {
        if (method === 'POST' && segments.length === 2 && second === 'begin')
          return json(201, await this.begin(call.json()));
        if (method === 'POST' && segments.length === 3 && third === 'progress')
          return json(201, this.progress(second!));
        if (method === 'POST' && segments.length === 3 && third === 'finish')
          return json(201, await this.finish(second!, call.json()));
        // Whatever else stands under device is refused here. It must not fall through, or device
        // would be taken for a job id below.
        return errorAnswer(404, 'Not Found');
      }
      // Only something shaped like a job id is looked up. Another single segment, such as sources,
      // falls through to null.
      if (method === 'GET' && segments.length === 1 && /^[\da-f-]{36}$/i.test(first))
        return json(200, this.state(first));
      if (method === 'POST' && segments.length === 2 && second === 'stop') return json(201, this.stop(first));
      return null;
    } catch (error) {
      // Refusals carry their own status and go on to the caller. Anything else is logged and
      // answered with a general message, so its text stays out of the answer. The logged name
      // leaves out the job's id: a failed finish reads device/finish.
      if (error instanceof LocalHttpError) throw error;
      const what = first === 'device' ? `device/${third ?? second}` : 'job';
      this.#log(`failed ${method} ${what}: ${messageOf(error)}`);
      return json(500, { statusCode: 500, message: 'Something went wrong on this computer' });
    }
  }

  async begin(body: Record<string, unknown>): Promise<ElementBeginAnswer> {
    const input = elementJobInput(body);
    if (typeof input === 'string') throw new LocalHttpError(400, input);
    const { store, userLocale } = this.#options;
    const { pagePath, pendingId, kind, surface, description } = input;
    // The slash belongs to the comparison: a folder whose name only begins with the slug isn't
    // local.
    if (!pagePath.startsWith(`${store.rules.slug}/`)) {
      this.#log('DENY begin: not a local page');
      throw new LocalHttpError(403, 'not a local page');
    }
    const rel = relIn(store, pagePath);
    if (!isDeviceElementKind(kind)) throw new LocalHttpError(400, 'kind');
    // One live job per placeholder and page. Case and the way accents are composed don't count in
    // the path, so PLAN.html and Plan.html share a key; the pendingId keeps its case.
    const key = `${rel.normalize('NFC').toLowerCase()}#element#${pendingId}`;
    // Asked twice: first to refuse early, then after the wait for the page. Between the second
    // time and the insert nothing is awaited, so no other begin can get in. An await put there
    // would let two jobs run for one placeholder.
    const refuseBusy = () => {
      if (this.#jobs.liveOn(key)) throw new LocalHttpError(403, 'busy');
    };
    refuseBusy();
    if ((await store.stat(rel))?.type !== 'file') throw new LocalHttpError(404, 'page');
    // Another begin may have come in while the page was looked up.
    refuseBusy();
    const locale = userLocale?.();
    // rel and pagePath in this object change when the page moves, so later steps must read them
    // from the payload and not keep copies.
    const payload: ElementJobPayload = { ...input, device: true, ...(locale && { userLocale: locale }), rel };
    const job = this.#jobs.insert(key, payload, { label: 'building', at: this.#now() });
    this.#log(`device begin id=${short(job)} kind=${kind} surface=${surface} descLen=${description.length}`);
    return { jobId: job.id, ...deviceElementBegin(payload) };
  }

  progress(id: string): { running: boolean } {
    // Without a running job this answers running: false, so the device can tell that its work is
    // no longer wanted. It isn't an error, unlike an unknown id in state.
    const job = this.running(id);
    return { running: job !== undefined && this.#jobs.setProgress(job, {}) };
  }

  async finish(id: string, body: ElementFinishBody): Promise<ElementFinishAnswer> {
    // Two finishes of one job must not build at the same time. The later one waits for the earlier
    // and then looks at the job anew, so after a done it answers running: false. The chain relies
    // on finishNow not rejecting, since a rejected link would skip the one behind it.
    const earlier = this.#finishing.get(id);
    const finished = earlier ? earlier.then(() => this.finishNow(id, body)) : this.finishNow(id, body);
    this.#finishing.set(id, finished);
    try {
      return await finished;
    } finally {
      // Only the last in the chain clears the entry. If an earlier one did, a third finish would
      // find nothing to wait for and run beside the second.
      if (this.#finishing.get(id) === finished) this.#finishing.delete(id);
    }
  }

  state(id: string): ElementJobState {
    const job = this.#jobs.get(id);
    if (!job) throw new LocalHttpError(404, 'Not Found');
    return elementJobState(id, job);
  }

  stop(id: string): { ok: boolean } {
    const job = this.running(id);
    // Only marks the job as cancelled. If a finish is under way, that one notices after its wait
    // and takes back the dataset.
    return { ok: job !== undefined && this.#jobs.end(job, 'CANCELLED') };
  }

  running(id: string): ElementJob | undefined {
    return this.#jobs.running(id);
  }

  /** Never throws. */
  async finishNow(id: string, body: ElementFinishBody): Promise<ElementFinishAnswer> {
    const job = this.running(id);
    if (!job) return { running: false };
    const tag = tagOf(job);
    if (body.error !== undefined) {
      // Only known codes are kept. Any other text from the device becomes device and so gets into
      // neither the log nor the job.
      const code = DEVICE_ELEMENT_ERRORS.find((known) => known === body.error) ?? 'device';
      await this.drop(job);
      if (!this.#jobs.end(job, 'FAILED', null, `element_${code}`)) return { running: false };
      this.#options.log(`${tag} the device wrote no answer code=${code}`);
      return { failed: code };
    }
    if (!this.#jobs.setProgress(job, { progress: { label: 'checking', at: this.#now() } }))
      return { running: false };
    try {
      // The work is done elsewhere and calls back for what needs this job: a dataset for its
      // answers and the offline fixes for its page.
      const made = await finishDeviceElement(job.payload, body, {
        wire: (form, title, kind) => this.wire(job, form, title, kind),
        check: (markup) => this.#checked(markup, job.payload.pagePath),
        warn: this.#options.log,
        tag,
      });
      // The job may have been stopped during the wait, after its dataset was made. No page will
      // hold that form, so the dataset goes too.
      if (!this.#jobs.isLive(job)) {
        await this.drop(job);
        return { running: false };
      }
      // Not an end: the job stays running under the label checking and keeps its entry in #made,
      // and the device is expected to send another finish.
      if ('mend' in made || 'markup' in made) return made;
      if ('failed' in made) {
        await this.drop(job);
        return this.fail(job, tag, made.failed);
      }
      const { outerHTML, usesRuntime } = made;
      const result = { kind: 'element-create', pendingId: job.payload.pendingId, outerHTML };
      if (!this.#jobs.end(job, 'COMPLETED', { ...result, ...(usesRuntime && { usesRuntime }) })) {
        await this.drop(job);
        return { running: false };
      }
      // Forgotten, not dropped: from here on the dataset belongs to the finished element.
      this.#made.delete(id);
      this.#options.log(`${tag} done bytes=${outerHTML.length}`);
      return { done: true };
    } catch (error) {
      this.#options.log(`${tag} build failed: ${messageOf(error)}`);
      await this.drop(job);
      return this.fail(job, tag, 'failed');
    }
  }

  /**
   * If the job has ended in the meantime, that end stands and the code given here is neither
   * stored nor logged.
   */
  fail(job: ElementJob, tag: string, code: string): ElementFinishAnswer {
    if (!this.#jobs.end(job, 'FAILED', null, `element_${code}`)) return { running: false };
    this.#options.log(`${tag} failed code=${code}`);
    return { failed: code };
  }

  /** Connects a form to a dataset of its own. When that fails, the form lands without one. */
  async wire(job: ElementJob, form: string, title: string, kind: 'quiz' | 'form'): Promise<string> {
    const { datasets, log } = this.#options;
    if (!datasets) return form;
    // The map is stored before wire is awaited, and wire fills that same map. So drop finds what
    // was made even if the job ends meanwhile, and a later finish of the job passes in the keys it
    // already has.
    const made: MadeKeys = this.#made.get(job.id) ?? new Map();
    this.#made.set(job.id, made);
    try {
      const { html, wired } = await datasets.wire(
        form,
        job.payload.rel,
        () => captureDatasetName(title, kind),
        made,
      );
      log(`${tagOf(job, false)} capture wired=${wired}`);
      return html;
    } catch (error) {
      log(`${tagOf(job, false)} capture not wired: ${messageOf(error)}`);
      return form;
    }
  }

  /** Takes back what a job has made to keep answers. Never throws. */
  async drop(job: ElementJob): Promise<void> {
    // The entry is taken out before anything is awaited, so a second drop of the same job finds
    // nothing and doesn't delete twice.
    const made = this.#made.get(job.id);
    this.#made.delete(job.id);
    if (!made?.size) return;
    const tag = tagOf(job, false);
    try {
      await this.#options.datasets?.dropDatasets([...made.values()].map(({ datasetId }) => datasetId));
      this.#options.log(`${tag} capture dropped=${made.size}`);
    } catch (error) {
      this.#options.log(`${tag} capture not dropped: ${messageOf(error)}`);
    }
  }

  /** The answers to a form belong to its page, whatever that is called by then. */
  #follow(from: string, to: string): void {
    // A page on its way to the trash keeps its old path in the job.
    if (isInTrash(to)) return;
    for (const { payload } of this.#jobs.live()) {
      // Changed in place, because wire reads rel from the payload only when it runs. After
      // Plan.html becomes Trip.html, a form finished then gets its dataset under Trip.html.
      payload.rel = afterMove(payload.rel, from, to);
      payload.pagePath = this.#options.store.keyOf(payload.rel);
    }
  }

  #checked(markup: string, pagePath: string): string {
    // If no element can be taken from the fixed page, the markup goes on as it came, without the
    // fixes.
    return extractElement(fixPageOffline(markup, pagePath, this.#options.log)) ?? markup;
  }

  #log(line: string): void {
    this.#options.log(`[element-local] ${line}`);
  }
}

function relIn(store: LocalStore, pagePath: string): string {
  try {
    return store.relOf(pagePath);
  } catch (error) {
    // A path the store refuses gets the same answer as one refused by elementJobInput. Other
    // errors pass through, and route turns them into a 500.
    throw error instanceof LocalPathError ? new LocalHttpError(400, 'pagePath') : error;
  }
}

function tagOf(job: ElementJob, hasKind = true): string {
  return `[element-local] device id=${short(job)}${hasKind ? ` kind=${job.payload.kind}` : ''}`;
}

function short({ id }: ElementJob): string {
  return id.slice(0, 8);
}

function messageOf(error: unknown): string {
  return (error instanceof Error ? error.message : String(error)).slice(0, 120);
}
